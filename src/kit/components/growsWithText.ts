/** For what has a fixed height and holds words: the page's own styles let it grow where readers set them wider apart. */
export const growsWithText = { dataSet: { grows: '' } } as object;

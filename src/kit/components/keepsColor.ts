/** For what is told by its colour alone: the page's own styles leave it that, also where the system chooses all others. */
export const keepsColor = { dataSet: { painted: '' } } as object;

export const withOrWithout = (ids: readonly string[], id: string, isIn: boolean): string[] =>
  isIn ? [...new Set([...ids, id])] : ids.filter((each) => each !== id);

interface SwatchOptions {
  palette: readonly string[];
  current?: string;
  /** Last colour of the wheel. */
  wheel?: string;
  isReadOnly?: boolean;
  isAppTheme?: boolean;
  isTask?: boolean;
  allowBlack?: boolean;
  allowRemove?: boolean;
}

/** The colours of a row, each once; null takes the colour away. */
export function shownSwatches(options: SwatchOptions): (string | null)[] {
  const { palette, current, wheel, isReadOnly, isAppTheme, isTask, allowBlack, allowRemove } = options;
  if (isReadOnly) return current ? [current] : [];
  const colors = [...palette, ...(isAppTheme ? [] : ['#FFFFFF']), ...(allowBlack && !isAppTheme ? ['#000000'] : [])];
  const own = isTask ? colors.filter((color) => color !== '#FFFFFF') : colors;
  return [...new Set(allowRemove ? [null, ...(wheel ? [wheel] : []), ...own] : own)];
}

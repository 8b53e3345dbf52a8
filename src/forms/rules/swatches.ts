interface SwatchOptions {
  palette: readonly string[];
  current?: string;
  /** The colour before anybody chose here, which may come from elsewhere. */
  first?: string;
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
  const { palette, current, first, wheel, isReadOnly, isAppTheme, isTask, allowBlack, allowRemove } = options;
  if (isReadOnly) return current ? [current] : [];
  const colors = [...palette, ...(isAppTheme ? [] : ['#FFFFFF']), ...(allowBlack && !isAppTheme ? ['#000000'] : [])];
  const own = isTask ? colors.filter((color) => color !== '#FFFFFF') : colors;
  if (!allowRemove) return [...new Set(own)];
  const others = [wheel, own.some((color) => color.toLowerCase() === first?.toLowerCase()) ? undefined : first];
  return [...new Set([null, ...others.filter((color) => color !== undefined), ...own])];
}

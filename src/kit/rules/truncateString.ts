export function truncateString(text: string | null | undefined = '', maximum = 20): string {
  if (!text) return '';
  if (text.length <= maximum) return text;
  // Half of an emoji would show as a question mark.
  const start = text.slice(0, maximum).replace(/[\uD800-\uDBFF]$/, '');
  return `${start}...`;
}

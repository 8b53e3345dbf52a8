export function truncateString(text: string | null | undefined = '', maximum = 20): string {
  if (!text) return '';
  return text.length > maximum ? `${text.slice(0, maximum)}...` : text;
}

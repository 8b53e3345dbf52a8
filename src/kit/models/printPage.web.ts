/** Shows a whole HTML page in a window of its own, to print or keep. Rejects when the browser opens none. */
export async function printPage(html: string, _how?: { isLandscape?: boolean }): Promise<void> {
  const page = window.open('', 'Export - Report', 'height=600,width=500');
  if (!page) throw new Error('The browser opened no window');
  // The same window may still hold the last report.
  page.document.open();
  page.document.write(html);
  page.document.close();
  page.focus();
}

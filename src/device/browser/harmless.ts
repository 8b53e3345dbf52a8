/**
 * What no browser takes for a page. "+" is missing: drawings and many a page are "…+xml". So is a comma: of several types
 * the last one counts.
 */
const NO_PAGE =
  /^(text\/plain|(image|video|audio)\/[\w.-]+|application\/(pdf|zip|msword|octet-stream|vnd\.[\w.-]+))(;[^,]*)?$/;

/**
 * A page or drawing that somebody sent must not run at the app's own address: opened, it shows as text. Its sender has
 * named its type, and browsers run scripts in more types than anybody knows, such as "text/xsl".
 */
export const harmless = (file: Blob): Blob =>
  NO_PAGE.test(file.type) ? file : new Blob([file], { type: 'text/plain' });

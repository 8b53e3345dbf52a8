/*
 * Splits an upload by searching the raw bytes for the boundary that its content type names. Only
 * the first part is turned into text, so the file's bytes stay as they came.
 */
import { parseJson } from '../http';

/** An upload of two parts: a JSON description, and the bytes. Null when it is anything else. */
export function readParts(
  contentType: string | undefined,
  body: Buffer,
): { data: Record<string, unknown>; bytes: Buffer } | null {
  const [, quoted, bare] = /boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(contentType ?? '') ?? [];
  const boundary = `--${quoted ?? bare}`;
  // Sought from the end, so that an equal text within the file doesn't cut it short.
  const last = body.lastIndexOf(`\r\n${boundary}--`);
  const middle = body.indexOf(`\r\n${boundary}\r\n`, boundary.length);
  const first = body.indexOf('\r\n\r\n');
  const second = body.indexOf('\r\n\r\n', middle);
  if (!body.subarray(0, boundary.length).equals(Buffer.from(boundary))) return null;
  if (first < 0 || middle < first || second < middle || last < second) return null;
  try {
    const data = parseJson(body.toString('utf8', first + 4, middle)) as Record<string, unknown> | null;
    return data && typeof data === 'object' ? { data, bytes: body.subarray(second + 4, last) } : null;
  } catch {
    return null;
  }
}

import type { WhiteboardPageProps } from './whiteboardPageProps';
export function WhiteboardPage(_: WhiteboardPageProps) {
  return null;
}

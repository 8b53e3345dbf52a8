import { spawn } from 'node:child_process';
import { createServer, type Server, type ServerOpts } from 'node:net';
import { noteFailure } from './noteFailure';

/**
 * So many may connect while this process is at work. The next ones would try again only after seconds, as when it was
 * busy for a moment and thousands of people came. What was said last counts for all places at an address.
 */
export const MOST_TO_ACCEPT = 4096;
/** With as many, hundreds of people a second wait for a round or two. */
const MORE = 31;

/** Gives back what it is sent. */
const TWIN = `
  process.on('disconnect', process.exit);
  process.on('message', (_, door) => process.send('', door, {}, () => door.close()));`;

/**
 * In each round of the event loop the system hands over one new connection for each place where we listen. Whoever opens some hundred
 * a second, and makes the rounds long, would keep all newcomers waiting behind these. Node listens once at an address, but
 * what another process gives back is a further place at the same one. Answers how to close them.
 */
export function openMoreDoors(server: Server): () => void {
  const { _handle: door } = server as unknown as { _handle: Server };
  const doors: Server[] = [];
  let isClosed = false;
  const twin = spawn(process.execPath, ['-e', TWIN], {
    env: {} as NodeJS.ProcessEnv,
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  });
  // Then it goes on with those that there are.
  const noteTrouble = (error: Error | null) => error && !twin.killed && noteFailure('Opening more doors', error);
  const ask = () => twin.send('', door, { keepOpen: true }, noteTrouble);
  twin.on('error', noteTrouble);
  twin.on('message', (_, more) => {
    // It was on its way already.
    if (isClosed) return (more as Server).close();
    // It carries its own options.
    const next = createServer(server as ServerOpts, (socket) => server.emit('connection', socket));
    // It may fail to take somebody, as when there are too many open files, and the process would end.
    next.on('error', (error) => server.emit('error', error));
    doors.push(next.listen(more, MOST_TO_ACCEPT));
    if (doors.length < MORE) ask();
    else twin.disconnect();
  });
  ask();
  return () => {
    isClosed = true;
    twin.kill();
    for (const each of doors) each.close();
  };
}

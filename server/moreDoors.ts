import { spawn } from 'node:child_process';
import { createServer, type Server, type ServerOpts } from 'node:net';
import { noteFailure } from './noteFailure';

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
    doors.push(createServer(server as ServerOpts, (socket) => server.emit('connection', socket)).listen(more));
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

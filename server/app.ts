import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Backend } from './Backend';
import type { Settings } from './settings';
import { openDatabase } from './store/database';
import { answerJson, type Call, passesOrigin, Refusal, type Route } from './wire/http';

export interface RunningBackend {
  backend: Backend;
  /** Where it really listens: port 0 takes a free one. */
  url: string;
  close(): Promise<void>;
}

export async function startBackend(settings: Settings, now: () => number = Date.now): Promise<RunningBackend> {
  const database = openDatabase(settings.dataFolder);
  const backend = { settings, now, database } as Backend;
  const routes: Route[] = [];

  const server = createServer((request, response) => {
    const [path = '/', query] = (request.url ?? '/').split('?', 2);
    const call = { request, response, method: request.method ?? 'GET', path, query: new URLSearchParams(query) };
    serve(call, routes, settings).catch((error) => answerFailure(call, error));
  });
  await listen(server, settings);
  const { port } = server.address() as AddressInfo;

  return {
    backend,
    url: `http://${settings.host}:${port}`,
    close: async () => {
      const closed = new Promise((done) => server.close(done));
      server.closeAllConnections();
      await closed;
      database.close();
    },
  };
}

async function serve(call: Call, routes: Route[], settings: Settings): Promise<void> {
  if (!passesOrigin(call, settings)) return;
  for (const route of routes) if (await route(call)) return;
  answerJson(call.response, 404, { error: 'Unknown address' });
}

function answerFailure({ response, method, path }: Call, error: unknown): void {
  const refusal = error instanceof Refusal ? error : null;
  if (!refusal) console.error(`${method} ${path} failed:`, error);
  if (response.headersSent) response.destroy();
  else answerJson(response, refusal?.status ?? 500, { error: refusal?.message ?? 'Something went wrong here' });
}

function listen(server: Server, { host, port }: Settings): Promise<void> {
  return new Promise((done, fail) => {
    server.once('error', fail);
    server.listen(port, host, () => {
      server.off('error', fail);
      done();
    });
  });
}

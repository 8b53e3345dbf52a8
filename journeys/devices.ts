import { AsyncLocalStorage } from 'node:async_hooks';
import { vi } from 'vitest';

/** What each device has for itself of what all in a process share. */
type Own = Record<string, unknown>;
type Work = (...given: unknown[]) => unknown;

const OWN = ['fetch', 'XMLHttpRequest', 'WebSocket', 'sim'];
/** Nobody here waits as long as people do. */
const FASTER = 10;

const here = new AsyncLocalStorage<Own>();

/** The files that simulated phones keep when their app ends. */
const kept = new Map<string, Map<string, Blob>>();
Object.assign(globalThis, {
  caches: {
    async open(name: string) {
      const files = kept.get(name) ?? new Map<string, Blob>();
      kept.set(name, files);
      return {
        keys: async () => [...files.keys()].map((url) => ({ url })),
        match: async ({ url }: Request) => ({ blob: async () => files.get(url) }),
        put: async (url: string, answer: Response) => void files.set(url, await answer.blob()),
        delete: async ({ url }: Request) => files.delete(url),
      };
    },
  },
});

/** From now on several devices run in this process, each with its own line, timers and window events. */
export function separateDevices(): void {
  for (const name of OWN) {
    let common = Reflect.get(globalThis, name);
    Object.defineProperty(globalThis, name, {
      configurable: true,
      get: () => here.getStore()?.[name] ?? common,
      set(value) {
        const own = here.getStore();
        if (own) own[name] = value;
        else common = value;
      },
    });
  }

  const { setTimeout: later, setInterval: often } = globalThis;
  Object.assign(globalThis, {
    setTimeout(work: Work, time = 0, ...given: unknown[]) {
      const own = here.getStore();
      return later(() => own?.isDead || work(...given), time / FASTER);
    },
    setInterval(work: Work, time?: number, ...given: unknown[]) {
      const own = here.getStore();
      const timer = often(() => (own?.isDead ? clearInterval(timer) : work(...given)), time);
      return timer;
    },
  });

  for (const target of [window, document]) {
    const { addEventListener, removeEventListener } = target;
    const known = new WeakMap<EventListener, EventListener>();
    target.addEventListener = (type: string, listener: EventListener, ...more: []) => {
      const own = here.getStore();
      const heard: EventListener =
        known.get(listener) ??
        ((event) => {
          if (own?.isDead) removeEventListener.call(target, type, heard);
          else if (here.getStore() === own) listener.call(target, event);
        });
      known.set(listener, heard);
      addEventListener.call(target, type, heard, ...more);
    };
    target.removeEventListener = (type: string, listener: EventListener, ...more: []) =>
      removeEventListener.call(target, type, known.get(listener) ?? listener, ...more);
  }
}

export type Device = Awaited<ReturnType<typeof openDevice>>;

/** The running app as a new process or page: of the last one only what the device keeps is left. */
export function openDevice(os: 'ios' | 'android' | 'web', line: typeof fetch) {
  const own: Own = { fetch: line };
  return here.run(own, async () => {
    // Each kind of simulated phone has a store of its own, and so has a browser here.
    history.replaceState(null, '', os === 'web' ? '/?os=android&tablet=1' : `/?os=${os}`);
    vi.resetModules();
    const queue = '../src/data/models/OfflineJobExecutor';
    if (os === 'web') vi.doMock(queue, () => import('../src/data/models/OfflineJobExecutor.web'));
    else vi.doUnmock(queue);
    // Loaded later on, they would work with the modules, and so with the clients, of the device that was opened last.
    const loads: (() => Promise<void>)[] = [];
    vi.doMock('../src/data/whenCalled', () => ({
      whenCalled: (load: () => Promise<Record<string, Work>>, name: string) => {
        let module: Record<string, Work> = {};
        loads.push(async () => {
          module = await load();
        });
        return async (...asked: unknown[]) => module[name]?.(...asked);
      },
    }));

    const { device } = await import('../src/device');
    const { sim } = globalThis;
    if (os === 'web') Object.defineProperty(device, 'os', { value: os });
    // All of them keep their things in one place, as if they were one browser.
    device.app.leaveBeside = () => {};
    const { LocalStore } = await import('../src/data/LocalStore');
    await LocalStore.migrateAllToFastStore();
    await import('../src/shell/allModels');
    for (const load of loads) await load();
    const { allClients } = await import('../src/data/clients');
    const { firestore: ownClient } = allClients;
    // It, too, comes later.
    await allClients.storage();
    allClients.firestore = () => {
      // Once that device ended, so would this client's timers, and whatever it writes would wait for ever.
      if (here.getStore() !== own)
        void Promise.reject(new Error('A device works with the client of another: load this code by whenCalled'));
      return ownClient();
    };
    const [{ default: firebase }, { firestore }, { connection }, { isAnythingUnderWay }, { unsentChanges }] =
      await Promise.all([
        import('firebase/compat/app'),
        import('../src/data/backend'),
        import('../src/data/connection'),
        import('../src/data/underWay'),
        import('../src/data/unsentChanges'),
      ]);
    const [{ refusedChanges }, { readCollection, readDocuments }, { models }, { bundleOf }, { state }, { store }] =
      await Promise.all([
        import('../src/data/models/refusedChanges'),
        import('../src/data/readCollection'),
        import('../src/registry'),
        import('../src/social/models/conversation'),
        import('../src/store/state'),
        import('../src/store/store'),
      ]);
    const [{ followNetwork }, { startClientStore }, { BoardEditor }, { followBoard }, { MediaModel }] =
      await Promise.all([
        import('../src/shell/followNetwork'),
        import('../src/shell/store/clientStore'),
        import('../src/whiteboard/models/BoardEditor'),
        import('../src/whiteboard/models/boardSaving'),
        import('../src/media/models/MediaModel'),
      ]);

    const running = startClientStore();
    const stops = [
      running.stop,
      followNetwork((isOffline) => {
        state.set({ isOffline });
        if (!isOffline) void store.reload();
      }),
      connection.subscribe(() => {
        if (!connection.isLost()) void store.reload();
      }),
    ];
    const run = <T>(work: () => T): T => here.run(own, work);
    return {
      run,
      sim,
      firestore,
      models,
      store,
      MediaModel,
      refusedChanges,
      bundleOf,
      readCollection,
      readDocuments,
      openBoard(goalId: string) {
        const editor = new BoardEditor();
        return new Promise<{ editor: typeof editor; close: () => void }>((done) => {
          // What the client has read already comes at once.
          const onOpen = () => queueMicrotask(() => done({ editor, close }));
          const close = followBoard(goalId, editor, { onOpen, onRefused() {}, onClosed() {} });
        });
      },
      /** Whether the backend may still be told something. */
      isBusy: async (): Promise<boolean> =>
        store.isOffline ||
        isAnythingUnderWay() ||
        unsentChanges.keys().length > 0 ||
        (await models.OfflineJobExecutor.getOfflineJobs()).length > 0,
      /** Without a word: from now on it neither keeps nor sends anything. */
      async kill(): Promise<void> {
        run(() => {
          own.fetch = () => new Promise(() => {});
          Object.assign(device.store, { set() {}, setLong: async () => {}, remove() {}, clear() {} });
          sim.network.offline();
          for (const stop of stops) stop();
          for (const app of firebase.apps) app.delete().catch(() => {});
        });
        // The clients end by themselves.
        await new Promise((ended) => setTimeout(ended, 200));
        own.isDead = true;
      },
    };
  });
}

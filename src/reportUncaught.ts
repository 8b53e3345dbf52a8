import { report } from './report';

interface PhoneGlobals {
  ErrorUtils: {
    getGlobalHandler(): (error: unknown, isFatal?: boolean) => void;
    setGlobalHandler(handler: (error: unknown, isFatal?: boolean) => void): void;
  };
  HermesInternal?: {
    enablePromiseRejectionTracker?(options: {
      allRejections: boolean;
      onUnhandled: (id: number, error: unknown) => void;
    }): void;
  };
}

/** Errors that no code has caught leave a trace as well. Released phone apps would drop lost rejections silently. */
export function reportUncaught(): void {
  if (typeof document !== 'undefined') {
    window.addEventListener('error', ({ error }) => error && report(error, 'something that no code caught'));
    window.addEventListener('unhandledrejection', ({ reason }) => report(reason, 'something that nobody waited for'));
    return;
  }
  const { ErrorUtils: phoneErrors, HermesInternal: phoneEngine } = globalThis as unknown as PhoneGlobals;
  const handle = phoneErrors.getGlobalHandler();
  phoneErrors.setGlobalHandler((error, isFatal) => {
    report(error, 'something that no code caught');
    handle(error, isFatal);
  });
  // While somebody develops, the toolkit shows them on the screen.
  if (!__DEV__)
    phoneEngine?.enablePromiseRejectionTracker?.({
      allRejections: true,
      onUnhandled: (_id, error) => report(error, 'something that nobody waited for'),
    });
}

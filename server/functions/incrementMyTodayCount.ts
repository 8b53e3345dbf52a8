import { forSignedIn } from './BackendFunction';

/** Check-ins are documents that the app writes itself; older versions still knock here. */
export const incrementMyTodayCount = forSignedIn(async () => ({}));

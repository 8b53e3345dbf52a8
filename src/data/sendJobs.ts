import { backendUrl } from '@/configuration';
import { requestBackend } from './backendCalls';
import type { OfflineJobItem, OfflineSyncReply } from './records';
import { asSent } from './rules/offlineJobs';
import { serverRoom } from './serverRoom';
import { DEVICE } from './tellOthers';

export const syncRequest = (storedJobs: readonly OfflineJobItem[], userId: string | null) => ({
  url: `${backendUrl()}/offline-sync/?userId=${userId}`,
  body: { storedJobs: storedJobs.map(asSent), globalState: {}, userId, device: DEVICE },
});

/**
 * The backend takes each once, so they may be sent again. Of what is too much at once, the answer tells of the first ones
 * only. Null: it hasn't answered, or is in trouble.
 */
export async function sendJobs(jobs: OfflineJobItem[], userId: string | null): Promise<OfflineSyncReply | null> {
  const { url, body } = syncRequest(jobs, userId);
  const response = await requestBackend(url, body);
  serverRoom.note(sendJobs, response.status === 507);
  // Others must not wait for ever behind one that is too large, nor be refused with it.
  if (response.status === 413)
    return jobs.length > 1
      ? sendJobs(jobs.slice(0, Math.ceil(jobs.length / 2)), userId)
      : { accepted: [], rejected: [{ job: 0, reason: 'invalid' }], ids: {} };
  const reply = response.ok ? await response.json() : null;
  return Array.isArray(reply?.accepted) ? reply : null;
}

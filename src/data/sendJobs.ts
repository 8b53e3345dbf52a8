import { backendUrl } from '@/configuration';
import { requestBackend } from './backendCalls';
import type { OfflineJobItem, OfflineSyncReply } from './records';
import { serverRoom } from './serverRoom';
import { DEVICE } from './tellOthers';

/** The backend takes each once, so they may be sent again. Null: it hasn't answered, or is in trouble. */
export async function sendJobs(jobs: OfflineJobItem[], userId: string | null): Promise<OfflineSyncReply | null> {
  const request = { storedJobs: jobs, globalState: {}, userId, device: DEVICE };
  const response = await requestBackend(`${backendUrl()}/offline-sync/?userId=${userId}`, request);
  serverRoom.note(sendJobs, response.status === 507);
  // Only a single job is ever that large. Others must not wait behind it for ever.
  if (response.status === 413)
    return { accepted: [], rejected: jobs.map((_, job) => ({ job, reason: 'invalid' })), ids: {} };
  const reply = response.ok ? await response.json() : null;
  return Array.isArray(reply?.accepted) ? reply : null;
}

import { postMail } from '../queues/mails';
import { mayReach, requestedMail } from '../queues/requestedMails';
import { Refusal } from '../Refusal';
import { forSignedIn } from './BackendFunction';

/** The same as a document of `email_notifications`, for pages that want to hear how it went. */
export const WEB_SendNotificationEmail = forSignedIn(async (request, call) => {
  const writer = call.caller.uid;
  call.limits.demand('mailOfWriter', writer);
  const mail = await requestedMail(call.data, request, { ...call, writer });
  if (!mail) throw new Refusal(403, 'This mail is not allowed');
  if (!(await mayReach(call.data, call, mail)))
    throw new Refusal(429, 'This address has had many mails. Please try again later');
  await call.data.change(async (change) => postMail(change, call, mail, writer));
  return null;
});

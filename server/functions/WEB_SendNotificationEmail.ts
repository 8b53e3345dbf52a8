import { postMail } from '../queues/mails';
import { requestedMail } from '../queues/requestedMails';
import { Refusal } from '../wire/http';
import { forSignedIn } from './BackendFunction';

/** The same as a document of `email_notifications`, for pages that want to hear how it went. */
export const WEB_SendNotificationEmail = forSignedIn(async (request, call) => {
  const writer = call.caller.uid;
  call.limits.demand('mailOfWriter', writer);
  call.limits.demand('mailToReceiver', String(request.email).trim().toLowerCase());
  const isSent = await call.data.change(async (change) => {
    const mail = await requestedMail(change, request, { ...call, writer });
    if (mail) postMail(change, call, mail);
    return mail !== null;
  });
  if (!isSent) throw new Refusal(403, 'This mail is not allowed');
  return null;
});

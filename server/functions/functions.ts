import type { BackendFunction } from './BackendFunction';
import { checkVerificationCode } from './checkVerificationCode';
import { getUserByEmail, WEB_getUserByEmail } from './getUserByEmail';
import { onCreateNewUser } from './onCreateNewUser';
import { onNewWebSession } from './onNewWebSession';
import { sendVerificationCode } from './sendVerificationCode';
import { WEB_SendNotificationEmail } from './WEB_SendNotificationEmail';

/** Every function by the name that clients call. Those that begin with "WEB_" are callables. */
export const functions: Record<string, BackendFunction> = {
  checkVerificationCode,
  getUserByEmail,
  onCreateNewUser,
  onNewWebSession,
  sendVerificationCode,
  WEB_getUserByEmail,
  WEB_SendNotificationEmail,
};

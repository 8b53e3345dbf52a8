import type { Caller, Person, Plain } from '../access/caller';
import { isId } from '../access/people';
import type { Backend } from '../Backend';
import { Refusal } from '../Refusal';

/**
 * What a function gets besides its request. Stored data is reached through `data` and `accounts` alone, so
 * functions can also run beside a hosted database.
 */
export interface FunctionCall<C extends Caller = Caller>
  extends Pick<Backend, 'accounts' | 'data' | 'known' | 'limits' | 'now' | 'settings'> {
  caller: C;
  /** Whom limits count for. */
  who: string;
  /** The same for all their accounts. */
  network: string;
  /** Whose turn it takes. */
  asker: string;
  setCookie(cookie: string): void;
  /** Asked by a page in a browser, not by a phone. */
  isPage: boolean;
}

export interface BackendFunction {
  /** Its request may come as a GET with query fields, all of them texts. */
  isGet?: boolean;
  /** It changes nothing: whoever has hung up, as apps do after a minute and ask anew, has nothing more read for them. */
  isRead?: boolean;
  /** Its answer is a plain text, not JSON. */
  isText?: boolean;
  /** It judges each part of a request. Refused as a whole, the request would come again for ever. */
  takesParts?: boolean;
  /** One request of a person after the other. */
  isInTurn?: boolean;
  /** It goes on when its caller's session is over, as it ends all of them. */
  endsSession?: boolean;
  answer(request: Plain, call: FunctionCall): Promise<unknown>;
}

interface Options extends Omit<BackendFunction, 'answer'> {
  /** `userId` may name somebody else; the function decides what that person's friends may know. */
  isAboutOthers?: boolean;
}

export function forSignedIn(
  answer: (request: Plain, call: FunctionCall<Person>) => Promise<unknown>,
  { isAboutOthers, ...form }: Options = {},
): BackendFunction {
  return {
    ...form,
    async answer(request, call) {
      const person = demandPerson(call.caller);
      // "NONE" names nobody: with it the app only wakes a function.
      const named = [request.userId, request.uid].filter((id) => id != null && id !== '' && id !== 'NONE');
      if (!named.every(isId)) throw new Refusal(400, 'This names nobody');
      if (!isAboutOthers && named.some((id) => id !== person.uid))
        throw new Refusal(403, 'This is for the person themselves only');
      return answer(request, { ...call, caller: person });
    },
  };
}

export function forEverybody(answer: BackendFunction['answer']): BackendFunction {
  return { answer };
}

export function demandPerson(caller: Caller): Person {
  if (!caller) throw new Refusal(401, 'Sign in first');
  return caller;
}

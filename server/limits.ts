import type { IncomingMessage } from 'node:http';
import { DAY } from '@/dates/rules/days';
import type { Caller } from './access/caller';
import type { Backend } from './Backend';
import { neighbourhoodOf, networkOf } from './networks';
import { Refusal } from './Refusal';
import { Recent } from './store/Recent';
import { digestOf } from './store/tokens';

const HOUR = 60 * 60_000;

/** From one network address may come all newcomers of an office. Whoever is written to is protected by stricter limits. */
const OFFICE = 1000;
/** Whoever begins with one asks all of it into a folder, and into their team. Some are as large as a whole year at school. */
const CLASS = 120;

/**
 * How often something may happen within a time: for an account, an address, a sender or a caller. What strangers can do
 * to somebody's address counts for each of them, and "OfAll" together, or a single one could keep its owner from it.
 */
const most = {
  failedSignIn: [10, HOUR / 4],
  /** One customer may have thousands of networks. And who goes on for weeks would try all that people usually choose. */
  failedSignInNearby: [50, DAY],
  /** With the right password: each session stays until there is another one. */
  signIn: [300, HOUR],
  signUp: [300, HOUR],
  /** A password or an address. */
  newSecret: [20, HOUR],
  /** A phone asks for one with each whiteboard that it opens. */
  webSession: [300, HOUR],
  codeForAddress: [5, HOUR],
  codeForAddressOfAll: [30, HOUR],
  codeForCaller: [OFFICE, HOUR],
  /**
   * That nobody has typed. Anybody may have some mailed to made-up addresses all day: mail servers would soon take no more from
   * here, and no newcomer would get theirs.
   */
  untypedCode: [3 * OFFICE, DAY],
  /** From one network. Else anybody could have a stranger's mailbox filled for weeks. */
  untypedCodeForAddress: [20, DAY],
  /** Of one code. */
  triedCode: [5, HOUR],
  /** Of all codes for a mailbox. Beyond this only long ones count there, which nobody guesses. */
  triedCodeOfAll: [150, HOUR],
  /**
   * From one network, of all codes: who has them sent to thousands of people and tries some of each needs years to find one.
   * Beyond this nobody there is kept from anything, but has to type a long one.
   */
  wrongCode: [300, DAY],
  resetForAddress: [5, HOUR],
  /** From one network, as with codes. */
  resetForAddressInDay: [20, DAY],
  resetForAddressOfAll: [30, HOUR],
  /** Anybody may have accounts opened for made-up addresses. */
  resetForCaller: [OFFICE, DAY],
  mailOfWriter: [3 * CLASS, HOUR],
  /** Of all accounts there, to whomever: a whole company may be invited at once. To made-up addresses as few as codes. */
  mailOfNetwork: [3 * OFFICE, DAY],
  /** Of accounts that are deleted there, or so they say: else a few would use up what their network may mail. */
  mailToSupport: [60, DAY],
  mailToReceiver: [5, HOUR],
  /** From one network, by people who are strangers to them: anybody may sign up again for each few. */
  mailToReceiverNearby: [20, DAY],
  mailToReceiverOfAll: [30, HOUR],
  opening: [OFFICE, HOUR],
  /** Of visitors without an account, all in one network. */
  booking: [60, HOUR],
  /** By one mailbox, which has been proven. */
  bookingOfVisitor: [5, HOUR],
  /**
   * With one person, from one network: anybody may have thousands of accounts and addresses, and each booking brings the person a
   * mail. As many as one network has of a week.
   */
  bookingWithOwner: [60, DAY],
  /**
   * From one network, with all who haven't shown that their address is theirs. Anybody may sign up with those of strangers, and would
   * have us mail them whatever they like.
   */
  bookingWithUnproven: [60, DAY],
  /**
   * New talks with one person, and wishes to have them in a team, from one network: as many as a lecture hall has. Talks stay in their
   * list for good.
   */
  approach: [300, DAY],
  accountForOthers: [CLASS, HOUR],
  teamLink: [CLASS, HOUR],
  /** When one person is busy, by another. Google answers some hundred times a minute about somebody, also to themself. */
  busyTimes: [300, HOUR],
  /** With somebody's Google account, of which each waits for some minutes. */
  calendarSignIn: [30, HOUR],
  /** With Calendly, which knows all of us as one: whoever sends it made-up answers without end would have it refuse everybody. */
  calendlySignIn: [CLASS, HOUR],
  emailLookup: [2 * CLASS, HOUR],
  /** Anybody can sign up many times. */
  emailLookupOfAll: [OFFICE, HOUR],
  /**
   * Whose sign-in or sign-up fails, or who asks for a reset mail, learns whether the address has an account. Beyond this
   * the answer no longer tells it, but keeps nobody in that network from anything.
   */
  accountTold: [60, HOUR],
  text: [30, HOUR],
  textNearby: [OFFICE, HOUR],
  /** For pictures and stickers. Some services take money for each, or answer only so many in a month. */
  search: [300, HOUR],
  searchNearby: [3 * OFFICE, HOUR],
  /** To one person. */
  notice: [300, HOUR],
  /** All of a large team may hear of each change. */
  noticeToAll: [3000, HOUR],
  /** Phones ring for one person because of strangers, together: with a few accounts one would ring without end. */
  unasked: [30, HOUR],
  /** Of one network: it would ring all night, and there are always more accounts. */
  unaskedNearby: [30, DAY],
  /**
   * In one folder, because of all who came by its link, or in one talk with a stranger. It begins anew when the person says something
   * there themself.
   */
  unanswered: [30, DAY],
  /** From one network, before that. Else a single one there would soon have kept all others who came by the link from being heard. */
  unansweredNearby: [10, DAY],
  /** The same because of people whom they know: one who is angry at them would else have it ring all night. */
  unansweredFriends: [300, DAY],
  /** Of points for one person, from one network: half of what a day has room for. */
  award: [25, DAY],
  /** Of other servers, for all in one network. */
  foreignPicture: [10_000, HOUR],
  /** What a link shows of it, while somebody chooses it. */
  foreignPage: [10_000, HOUR],
  /** By itself: whoever fills a page with large ones takes nothing from the others that its visitors see. */
  partOfLargePicture: [2000, HOUR],
  /** Below tasks and posts. */
  comment: [300, HOUR],
  /** Below posts, from one network, or those of others are soon out of sight: only who has written one, or the post, removes it. */
  commentNearby: [OFFICE, DAY],
  /** Each change of a task makes two, and somebody may bring thousands of tasks. Each comment makes one, too. */
  historyEntry: [10 * OFFICE, HOUR],
  /** Or pictures on a board. With the marks that somebody is typing. */
  message: [1000, HOUR],
  /**
   * To one person, from one network, but for whom they know: each lifts its talk above all others, and a stranger may have begun hundreds with
   * as many accounts.
   */
  messageNearby: [3 * OFFICE, DAY],
  /**
   * To one person, whose phone asks about one after the other, and after a week of holidays about all of that time. All in one
   * network may send five times as many, or somebody with a few accounts would keep their colleagues from it.
   */
  eventRequest: [60, DAY],
  eventRequestNearby: [300, DAY],
  /** All notices at once. */
  markingRead: [300, HOUR],
  /** Tasks of other people's folders. */
  archived: [1000, HOUR],
  /** Their own, by strangers in one network, in folders that are open to all: as many as a whole class puts away when a project is over. */
  archivedNearby: [OFFICE, DAY],
  /**
   * Of others ticked off or put into another column, from one network, in folders that anybody may join: people find those again. Three
   * classes of thirty with as many tasks reach it. Each day counts on which a task that repeats was ticked off, as it has room for some ten
   * thousand.
   */
  othersTicks: [3 * OFFICE, DAY],
  /**
   * What strangers in one network say in one of these, pin there, or do, which stands in its histories: pages show the latest ten
   * thousand. Each kind by itself.
   */
  talkOfStrangers: [3 * OFFICE, DAY],
  /** Below one task, as a class does that is asked something there, */
  commentOfStrangers: [300, DAY],
  /**
   * and by those in all networks: nobody removes what was said there, and four had buried it for good within seconds. Members say as
   * much as they like.
   */
  commentOfAllStrangers: [OFFICE, 7 * DAY],
  /** Or a new talk or challenge. A photo on an open board is a post, too. */
  post: [300, HOUR],
  /**
   * That everybody is shown, from one network: anybody may sign up again and again, and only their author removes them. In a large
   * company each may put something into a folder that is open to all.
   */
  postNearby: [OFFICE, DAY],
  /** Whoever gets their account back, or deletes it, has each of them looked at. */
  folder: [OFFICE, HOUR],
  /** Opened to all, from one network: everybody is shown a few at a time, and only their owner closes them. */
  openFolder: [100, DAY],
} satisfies Record<string, [number, number]>;

export type Limited = keyof typeof most;

export interface Limits {
  /** Counts one more, or gives false if it is one too many. */
  take(what: Limited, who: string): boolean;
  /** Whether it would be given one more. */
  has(what: Limited, who: string): boolean;
  /** As `take`, but refuses the call. */
  demand(what: Limited, who: string): void;
  /** What was counted last hasn't come to be. */
  takeBack(what: Limited, who: string): void;
  forget(what: Limited, who: string): void;
}

export const tooMany = () => new Refusal(429, 'Too many of these. Please try again later');

/**
 * They count for each person or task that somebody names. With hundreds of accounts anybody makes up a million of these in a minute, which
 * would fill the memory for an hour or a day: so only the latest are remembered.
 */
const OF_NAMED: Limited[] = [
  'notice',
  'approach',
  'unasked',
  'unaskedNearby',
  'unanswered',
  'unansweredNearby',
  'unansweredFriends',
  'award',
  'commentOfStrangers',
  'commentOfAllStrangers',
];
/** Of each. Far more than all in a large company tell something within an hour. */
const MOST_NAMED = 100_000;

/** What comes within this part of a limit's time counts as of one moment: some are so high that hundreds of people would fill the memory. */
const MOMENT = 1 / 60;

interface Taken {
  since: number;
  count: number;
}

/** Letters. Anybody names thousands of the longest ids and addresses: of those a digest is remembered. */
const MOST_OF_NAME = 40;
/** As a copy, or all of a text would stay of which `who` is a part. */
const keyOf = (what: Limited, who: string): string =>
  structuredClone(`${what} ${who.length > MOST_OF_NAME ? digestOf(who) : who}`);

export function openLimits({ limits: isOn }: { limits: boolean }, now: () => number): Limits {
  const taken = new Map<string, Taken[]>();
  const ofNamed = new Map(
    OF_NAMED.map((what) => [what, new Recent<Taken[]>(MOST_NAMED, () => 1, { isFoundAnew: false })]),
  );
  const placeOf = (what: Limited) => ofNamed.get(what) ?? taken;
  let swept = now();

  const recent = (times: Taken[], span: number): Taken[] => {
    const start = now() - span;
    const first = times.findIndex(({ since }) => since > start);
    return first > 0 ? times.slice(first) : first ? [] : times;
  };
  const spanOf = (key: string) => most[key.split(' ', 1)[0] as Limited][1];
  const sweep = () => {
    const since = now() - swept;
    if (since >= 0 && since < HOUR) return;
    swept = now();
    // The clock was put back, as on machines that learn the time only after their start: all would count until it is as late.
    if (since < 0) {
      taken.clear();
      for (const each of ofNamed.values()) each.forget();
    }
    for (const [key, times] of taken) if (!recent(times, spanOf(key)).length) taken.delete(key);
  };
  const timesOf = (what: Limited, key: string) => recent(placeOf(what).get(key) ?? [], most[what][1]);
  const hasRoom = (what: Limited, times: Taken[]) =>
    !isOn || times.reduce((sum, each) => sum + each.count, 0) < most[what][0];
  const take = (what: Limited, who: string) => {
    if (!isOn) return true;
    sweep();
    const [, span] = most[what];
    const key = keyOf(what, who);
    const times = timesOf(what, key);
    if (!hasRoom(what, times)) return false;
    const last = times.at(-1);
    const isSameMoment = last && now() - last.since < span * MOMENT;
    if (isSameMoment) last.count += 1;
    placeOf(what).set(key, isSameMoment ? times : times.concat({ since: now(), count: 1 }));
    return true;
  };

  const forget = (what: Limited, who: string) => void placeOf(what).delete(keyOf(what, who));

  return {
    take,
    has: (what, who) => hasRoom(what, timesOf(what, keyOf(what, who))),
    demand(what, who) {
      if (!take(what, who)) throw tooMany();
    },
    takeBack(what, who) {
      const times = placeOf(what).get(keyOf(what, who));
      const last = times?.at(-1);
      if (last) last.count -= 1;
      if (!last?.count) times?.pop();
      // Anybody may name millions of addresses, and hang up before a password is looked at.
      if (!times?.length) forget(what, who);
    },
    forget,
  };
}

/**
 * Whom something counts for that somebody's app writes. Rules of others speak by it as well, and a few of them would soon
 * have used up what this person may say.
 */
export const speakerKey = (writer: string, record: unknown): string => {
  const { userId = writer } = (record ?? {}) as { userId?: unknown };
  return userId === writer ? writer : `${writer} by rules`;
};

/** `receiver`: undefined for all who have to do with something. */
export const mayTell = ({ take }: Pick<Limits, 'take'>, writer: string, receiver = ''): boolean =>
  take('noticeToAll', writer) && take('notice', `${writer} ${receiver}`);

/** Because of somebody in this network whom the person doesn't know. */
export const mayRing = ({ take }: Pick<Limits, 'take'>, network: string, person: string): boolean =>
  take('unaskedNearby', `${neighbourhoodOf(network)} ${person}`) && take('unasked', person);

/** Because of somebody whom the person has met in this folder or talk, and no more than that. */
export const mayRingAgain = ({ take }: Pick<Limits, 'take'>, place: string, person: string): boolean =>
  take('unanswered', `${person} ${place}`);

/** The same where there are many others. */
export const mayRingAmongOthers = (
  limits: Pick<Limits, 'take'>,
  network: string,
  place: string,
  person: string,
): boolean =>
  limits.take('unansweredNearby', `${neighbourhoodOf(network)} ${person} ${place}`) ||
  mayRingAgain(limits, place, person);

/** Because of somebody whom they know. `place`: a folder or talk, or who it is. */
export const mayRingForFriend = ({ take }: Pick<Limits, 'take'>, place: string, person: string): boolean =>
  take('unansweredFriends', `${person} ${place}`);

/** They have said something there. */
export function hearsAgain({ forget }: Pick<Limits, 'forget'>, place: string, person: string): void {
  for (const what of ['unanswered', 'unansweredFriends'] as const) forget(what, `${person} ${place}`);
}

export const mayApproach = ({ take }: Pick<Limits, 'take'>, network: string, person: string): boolean =>
  take('approach', `${network} ${person}`);

/**
 * Whom limits count for that hold for all accounts in a network. Anybody may sign up hundreds of times within an hour, and
 * uses up nothing of what there is for those who were there before. Those on phones may never have proven
 * their address: they have a share of their own, as anybody may also sign up a day ahead.
 */
export function nearbyKey({ accounts, now }: Pick<Backend, 'accounts' | 'now'>, network: string, uid = ''): string {
  const account = accounts.get(uid);
  const isOld = account && now() - account.createdAt > DAY;
  const group = isOld ? (account.isVerified ? ' known' : ' unproven') : '';
  return `${neighbourhoodOf(network)}${group}`;
}

/**
 * Whose requests wait for each other. None waits for those of before a new password: a stranger who had signed up with the
 * person's address could send theirs letter by letter, for an hour.
 */
export const lineOf = ({ accounts }: Pick<Backend, 'accounts'>, uid: string): string =>
  `${uid} ${accounts.get(uid)?.tokenRound}`;

/** Strangers come into a folder that is open to all with as many accounts as they like: what they add there counts by their network. */
export const strangersKey = (network: string, kind: string, folderId: string): string =>
  `${neighbourhoodOf(network)} ${kind} ${folderId}`;

/** Whom limits count for: the person, or the network of somebody who isn't signed in. */
export const callerKey = (caller: Caller, request: IncomingMessage): string => caller?.uid ?? networkOf(request);

import { BOARD_TYPE, type GoalMemberRecord, type GoalRecord } from '../records';

export type FolderKind = 'goal' | 'whiteboard' | 'project' | 'blank';

/** Invited people and outsiders are signed in; guests aren't. */
export type FolderRole = 'owner' | 'member' | 'invited' | 'outsider' | 'guest';

export type FolderAction =
  | 'share'
  | 'invite'
  | 'reminders'
  | 'edit'
  | 'editColumns'
  | 'settings'
  | 'complete'
  | 'delete'
  | 'leave'
  | 'reset'
  | 'cancel';

export type FolderTool = 'search' | 'automations' | 'members' | 'notes' | 'chat' | 'more';

export interface FolderView {
  kind: FolderKind;
  role: FolderRole;
  isOwner: boolean;
  isMember: boolean;
  /** Has joined a folder that is open to all by themself: they change only what they have made there, and ask nobody in. */
  isStranger: boolean;
  /** Finished: by this person, or by its owner for everybody. */
  isClosed: boolean;
  /** Members work in it until it is closed. */
  mayEdit: boolean;
  mayReopen: boolean;
  /** The way in, for all who stand outside. */
  offersToJoin: boolean;
  /** The buttons at the top. Whiteboards bring their own. */
  tools: readonly FolderTool[];
  /** What the "more" button opens. */
  actions: readonly FolderAction[];
}

interface Visit {
  folder: Pick<GoalRecord, 'typeCode' | 'userId' | 'isMarkedCompletedByOwner' | 'isShut'>;
  /** Undefined until it has been read: then the folder comes from the person's own list. Null without one. */
  member: Pick<GoalMemberRecord, 'status' | 'isCompleted' | 'invitedBy' | 'hasSelfJoined'> | null | undefined;
  /** Null: nobody is signed in. */
  me: string | null;
  /** Who may be in the person's team. */
  teamIds?: readonly string[];
}

const TOOLS: Record<FolderKind, readonly FolderTool[]> = {
  goal: ['members', 'chat', 'more'],
  project: ['search', 'automations', 'notes', 'chat', 'more'],
  whiteboard: [],
  blank: ['more'],
};

export function kindOf({ typeCode }: Pick<GoalRecord, 'typeCode'>): FolderKind {
  if (!typeCode || typeCode === BOARD_TYPE.GOAL) return 'goal';
  if (typeCode === BOARD_TYPE.CANVAS) return 'whiteboard';
  return typeCode === BOARD_TYPE.FOLDER ? 'blank' : 'project';
}

function roleOf({ folder, member, me }: Visit): FolderRole {
  if (!me) return 'guest';
  if (folder.userId === me) return 'owner';
  // Nobody has to wait before they go on with their work. Who was taken out hears it from the backend.
  if (member === undefined) return 'member';
  if (member?.status === 'PENDING') return 'invited';
  // A record without a status comes from the folder's chat alone.
  return member?.status ? 'member' : 'outsider';
}

/** Its owner has finished it: it can only be read. Goals go on for those who haven't finished them. */
export const isClosedToAll = (folder: Pick<GoalRecord, 'typeCode' | 'isMarkedCompletedByOwner'>): boolean =>
  kindOf(folder) !== 'goal' && !!folder.isMarkedCompletedByOwner;

/** Where it isn't sure the backend decides. */
const isStrangerTo = ({ folder, member, teamIds = [] }: Visit): boolean =>
  !!member?.hasSelfJoined && !member.invitedBy && !teamIds.includes(folder.userId ?? '');

/** What somebody sees of a folder, and what they may do there. */
export function folderView(visit: Visit): FolderView {
  const { folder, member } = visit;
  const kind = kindOf(folder);
  const role = roleOf(visit);
  const isOwner = role === 'owner';
  const isMember = isOwner || role === 'member';
  const isStranger = role === 'member' && isStrangerTo(visit);
  const isClosed = isMember && (!!member?.isCompleted || isClosedToAll(folder));
  return {
    kind,
    role,
    isOwner,
    isMember,
    isStranger,
    isClosed,
    mayEdit: isMember && !isClosed && !(isStranger && kind === 'whiteboard'),
    mayReopen: isClosed && (isOwner || (kind !== 'goal' && !isClosedToAll(folder))),
    offersToJoin:
      role === 'invited' || (role === 'outsider' && !folder.isShut) || (role === 'guest' && kind !== 'goal'),
    tools: TOOLS[kind].filter((tool) => !(isStranger && tool === 'automations')),
    actions: isMember
      ? actionsFor(kind, isOwner, isClosed).filter((action) => !(isStranger && NOT_OF_STRANGERS.includes(action)))
      : [],
  };
}

const NOT_OF_STRANGERS: readonly FolderAction[] = ['invite', 'editColumns'];

function actionsFor(kind: FolderKind, isOwner: boolean, isClosed: boolean): FolderAction[] {
  if (kind === 'blank' || kind === 'whiteboard') return ['share', 'invite', 'settings'];
  if (kind === 'project') return ['share', 'invite', 'editColumns', 'settings'];
  // Whoever has finished somebody else's still hears what is said there, and is linked with who is in it.
  if (isClosed) return isOwner ? ['reset', 'cancel'] : ['reset', 'leave', 'cancel'];
  return ['share', 'invite', 'edit', 'complete', isOwner ? 'delete' : 'leave'];
}

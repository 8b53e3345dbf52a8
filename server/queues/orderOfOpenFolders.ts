import { folderIdIn, isFolderPath } from '@/data/rules/toldChanges';
import { DAY } from '@/dates/rules/days';
import type { Backend } from '../Backend';
import { NOBODYS } from '../store/FairLine';
import { Recent } from '../store/Recent';
import { originIn, visitorPath } from '../store/visitors';
import { mergeOf, setOf } from '../store/writes';

/** Eight are a page of the list. */
const MOST_AT_THE_TOP = 3;
const MOST_KNOWN = 10_000;

interface Changed {
  path: string;
  at: number;
}

/**
 * Everybody is shown the folders that are open to all, the latest changed first. From one account a hundred stood there above all others,
 * touched again whenever somebody else had changed theirs. So of those that people in one network have made the latest stand there as
 * of now, and the others as of a day earlier: behind what is really at work, and among each other as before.
 */
export function keepOpenFoldersInOrder({ database, documents }: Pick<Backend, 'database' | 'documents'>): void {
  const latestOf = new Recent<readonly Changed[]>(MOST_KNOWN, () => 1);

  /** Whoever else works there may be anywhere, and takes nobody's folder from its place. */
  function originOf(path: string, owner: string, writer: string): unknown {
    const note = visitorPath(folderIdIn(path), owner);
    const known = documents.look(note)?.origin;
    if (known || owner !== writer) return known;
    const origin = originIn(database.network);
    documents.commit([setOf(note, { origin })]);
    return origin;
  }

  documents.onCommit((changes, writer) => {
    if (!writer || database.network === NOBODYS) return;
    for (const { path, before } of changes) {
      const folder = isFolderPath(path) ? documents.look(path) : null;
      const at = Number(folder?.lastUpdated);
      const isAsBefore = before?.plain.access_level === 'PUBLIC' && before.plain.lastUpdated === at;
      if (folder?.access_level !== 'PUBLIC' || !at || isAsBefore) continue;
      const origin = originOf(path, String(folder.userId), writer);
      if (!origin) continue;
      const latest = [...(latestOf.get(`${origin}`) ?? []).filter((each) => each.path !== path), { path, at }];
      const [oldest] = latest.length > MOST_AT_THE_TOP ? latest.splice(0, 1) : [];
      latestOf.set(`${origin}`, latest);
      const { access_level, lastUpdated } = (oldest && documents.look(oldest.path)) ?? {};
      if (oldest && access_level === 'PUBLIC' && lastUpdated === oldest.at)
        documents.commit([mergeOf(oldest.path, { lastUpdated: oldest.at - DAY })]);
    }
  });
}

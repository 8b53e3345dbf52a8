import { type CSSProperties, useEffect, useState } from 'react';
import { MINUTE } from '@/dates/rules/days';
import type { IconName } from '@/kit/components/FeatherIcon';
import { PlatformImage } from '@/kit/components/PlatformImage';
import { PlainIcon } from '@/kit/components/plain';
import { Link } from '@/navigation/browserAddress';
import { addressOf, type PlaceName } from '@/navigation/go';
import { useGlobal } from '@/store/GlobalContext';
import logo from '../../../assets/logo.svg';
import hills from '../../../assets/side-hills.svg';
import { allScreens } from '../allScreens';
import { sunAt } from '../rules/sun';
import { AddButton } from './AddButton.web';

interface Row {
  label: string;
  place: PlaceName;
  address: string | null;
  icon: IconName;
}

const rows = (email: string): Row[] => [
  { label: 'Today', place: 'home', address: addressOf('home'), icon: 'calendar' },
  { label: 'Folders', place: 'folders', address: addressOf('folders'), icon: 'folder' },
  { label: 'Tasks', place: 'tasks', address: addressOf('tasks'), icon: 'check-square' },
  { label: 'Notifications', place: 'activity', address: addressOf('activity'), icon: 'bell' },
  { label: 'Team', place: 'team', address: addressOf('team'), icon: 'user' },
  { label: 'My Openings', place: 'openings', address: addressOf('openings', { email }), icon: 'link' },
  { label: 'Settings', place: 'settings', address: addressOf('settings'), icon: 'settings' },
];

/** Pages without a row of their own, and whose they are. */
const PART_OF: { [Name in PlaceName]?: PlaceName } = {
  folder: 'folders',
  folderSettings: 'folders',
  newFolderKind: 'folders',
  template: 'folders',
  workspaces: 'folders',
  habitLibrary: 'tasks',
  categories: 'settings',
  integrations: 'settings',
};

/** The same for each page, which needn't draw them again. */
const LOGO = <PlatformImage source={logo} style={{ width: 30, height: 30 }} />;
const FOOT = (
  <>
    <AddButton className="side-bar-add" />
    <Scenery />
  </>
);

/** `open` names the page that it stands beside. */
export function SideBar({ id, open }: { id: string; open: PlaceName }) {
  const name = useGlobal(({ currentUser, isDataReady }) => (isDataReady ? currentUser.name : ''));
  const email = useGlobal(({ currentUser }) => currentUser.email);
  const hasNews = useGlobal(({ notificationCount }) => notificationCount > 0);
  const greeting = name ? `Hello, ${name}` : 'Hello';
  const page = PART_OF[open] ?? open;
  const all = rows(email ?? '');
  const at = all.findIndex(({ place }) => place === page);

  return (
    <nav id={id} className="side-bar" aria-label="Main">
      <Link to="/home" className="side-bar-brand" aria-label="Norim, to the start page">
        {LOGO}
        <span>{'NORIM'}</span>
      </Link>
      <p className="side-bar-hello">{greeting}</p>
      <ul className="side-bar-rows">
        <li className="side-bar-tab" aria-hidden hidden={at < 0} style={{ '--at': Math.max(at, 0) } as CSSProperties} />
        {all.map(({ label, place, address, icon }, index) => {
          const isNews = icon === 'bell' && hasNews;
          // What fails here is told when the page opens.
          const preload = () => void allScreens[place].preload().catch(() => {});
          return (
            <li key={icon}>
              <Link
                to={address ?? '/'}
                aria-current={index === at ? 'page' : undefined}
                aria-label={isNews ? `${label}, new` : undefined}
                onPointerEnter={preload}
                onFocus={preload}
              >
                <PlainIcon name={icon} size={20} color="currentColor" />
                <span>{label}</span>
                {isNews && <i className="side-bar-news" />}
              </Link>
            </li>
          );
        })}
      </ul>
      {FOOT}
    </nav>
  );
}

/** The sun goes over the hills in the course of the day. */
function Scenery() {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), 5 * MINUTE);
    return () => clearInterval(timer);
  }, []);
  const sun = sunAt(now);
  // High up it covers its dotted path, low it stands behind the hills.
  const sunStyle = sun && { left: sun.x, '--height': sun.height, '--layer': sun.height > 0.5 ? 1 : 0 };
  return (
    <div className="side-bar-scenery" aria-hidden>
      {sunStyle && <i className="side-bar-sun" style={sunStyle as CSSProperties} />}
      <div className="side-bar-hills">
        <PlatformImage source={hills} style={{ width: 300, height: 260 }} />
      </div>
    </div>
  );
}

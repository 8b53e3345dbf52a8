import { useEffect, useState, useSyncExternalStore } from 'react';
import { useBrowserBack } from '@/kit/components/useBrowserBack';
import { openFolderFromOutside } from '@/navigation/openFolder';
import { habitDesk, homeNavigation, type OpenedHabit } from '../models/habitDesk';
import { RoutineModel } from '../models/RoutineModel';
import { HabitInsights } from './calendar/HabitInsights';
import { CountSheet } from './desk/CountSheet';
import { HabitMenu } from './desk/HabitMenu';
import { NoteSheet } from './desk/NoteSheet';
import { HabitEditor } from './editor/HabitEditor';
import { HabitTimer } from './timer/HabitTimer';

/** Longer than any sheet takes to leave. */
const LEAVING_MS = 500;

/** What any habit's cell can open. Mounted once, over all screens. */
export function HabitSheets() {
  const request = useSyncExternalStore(habitDesk.subscribe, habitDesk.get, habitDesk.get);
  const [last, setLast] = useState<OpenedHabit | null>(null);
  useEffect(() => {
    if (request) return setLast(request);
    const timer = setTimeout(() => setLast(null), LEAVING_MS);
    return () => clearTimeout(timer);
  }, [request]);
  // They go with the session, and what stays open would lie over the sign-in page and the home screen of whoever comes next.
  useEffect(() => habitDesk.clear, []);
  const shown = request ?? last;
  return shown && <Sheet key={shown.opening} request={shown} isVisible={!!request} />;
}

function Sheet({ request, isVisible }: { request: OpenedHabit; isVisible: boolean }) {
  const onClose = () => habitDesk.close(request);
  // The forms ask first, and a timer runs on.
  useBrowserBack(() => {
    onClose();
    return false;
  }, isVisible && ['count', 'insights'].includes(request.show));
  if (request.show === 'editor')
    return (
      <HabitEditor liesOverScreens isVisible={isVisible} habit={request.habit} onClose={onClose} onSaved={onClose} />
    );
  const { show, habit, day } = request;
  const sheet = { habit, day, isVisible, onClose };
  switch (show) {
    case 'menu':
      return <HabitMenu habit={habit} day={day} />;
    case 'count':
      return <CountSheet {...sheet} />;
    case 'note':
      return <NoteSheet {...sheet} />;
    case 'timer':
      return <HabitTimer {...sheet} />;
    case 'insights': {
      const navigation = homeNavigation();
      return (
        <HabitInsights
          {...sheet}
          onEdit={RoutineModel.isMine(habit) ? () => habitDesk.open({ show: 'editor', habit }) : undefined}
          onOpenFolder={
            navigation &&
            ((folder) => {
              onClose();
              openFolderFromOutside(navigation, folder);
            })
          }
        />
      );
    }
  }
}

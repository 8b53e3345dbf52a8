import type { ComponentType } from 'react';
import { RemindersList } from '@/agenda/components/reminders/RemindersList';
import { openNewHabit } from '@/habits/components/openNewHabit';
import type { IconName } from '@/kit/components/FeatherIcon';
import { openItem } from '@/tasks/components/openItem';
import { Ntrans } from '@/translations/Ntrans';
import { MemberRanking } from '@/users/components/people/MemberRanking';
import type { GoalRecord } from '../../records';
import type { SectionName } from '../../rules/sectionOf';
import type { FolderPage, FolderPageProps } from './folderPage';
import { AllHabits, SomeHabits } from './HabitSection';
import { AllNotes, SomeNotes } from './NoteSection';
import { AllPictures, SomePictures } from './Pictures';
import { AllTasks, SomeTasks } from './TaskSection';

interface Section {
  title: string;
  /** Fills what it is given, and scrolls by itself. */
  All: ComponentType<FolderPageProps>;
  /** For a tile. */
  Some?: ComponentType<FolderPageProps>;
  /** Begins a new item; only members are let in. */
  add?: (page: FolderPage) => void;
  addIcon?: IconName;
  count?: (folder: GoalRecord) => number | undefined;
}

const t = Ntrans.getAll();

/** What lies in a folder, each kind by the feature that it belongs to. A new one is a row here. */
export const sections: Record<SectionName, Section> = {
  pictures: {
    title: t.vision_board,
    All: AllPictures,
    Some: SomePictures,
    add: ({ onAddPictures }) => onAddPictures(),
  },
  habits: {
    title: t.routines,
    All: AllHabits,
    Some: SomeHabits,
    add: ({ navigation, folder }) => openNewHabit(navigation, folder),
    count: ({ totalRoutines }) => totalRoutines,
  },
  tasks: {
    title: t.tasks,
    All: AllTasks,
    Some: SomeTasks,
    add: ({ navigation, folder }) => openItem(navigation, { kind: 'task', folder }),
    count: ({ totalTasks }) => totalTasks,
  },
  notes: {
    title: t.notes,
    All: AllNotes,
    Some: SomeNotes,
    add: ({ navigation, folder }) => openItem(navigation, { kind: 'note', folder }),
    count: ({ totalNotes }) => totalNotes,
  },
  reminders: { title: t.reminders, All: Reminders },
  members: { title: t.stats, All: Members, add: ({ onInvite }) => onInvite(), addIcon: 'user-plus' },
};

function Reminders({ page: { folder } }: FolderPageProps) {
  return <RemindersList folder={folder} />;
}

function Members({ page: { folder, view, navigation } }: FolderPageProps) {
  return <MemberRanking goal={folder} showPoints showChart canAdd={view.isMember} navigation={navigation} />;
}

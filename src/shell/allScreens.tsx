import { type ComponentType, type LazyExoticComponent, lazy } from 'react';
import type { ScreenProps } from '@/navigation/navigation';
import { Ntrans } from '@/translations/Ntrans';

const t = Ntrans.getAll();

type Screen = LazyExoticComponent<ComponentType<ScreenProps>> & { preload: () => Promise<unknown> };

/** `screen(() => import('@/tasks/screens/TasksScreen'), 'TasksScreen')` */
function screen<Module, Name extends keyof Module>(load: () => Promise<Module>, name: Name): Screen {
  const open = async () => ({ default: (await load())[name] as ComponentType<ScreenProps> });
  return Object.assign(lazy(open), { preload: load });
}

/** A screen that is still to come: an empty page with its title. */
function later(title: string): Screen {
  const load = () => import('./screens/EmptyScreen');
  const open = async () => {
    const { EmptyScreen } = await load();
    return { default: (props: ScreenProps) => <EmptyScreen {...props} title={title} /> };
  };
  return Object.assign(lazy(open), { preload: load });
}

/** Every screen of the app, loaded when first opened. Phones reach them by route name, browsers by address. */
export const allScreens = {
  // Users
  SignUpScreen: screen(() => import('@/users/screens/SignUpScreen'), 'SignUpScreen'),
  LoginScreen: screen(() => import('@/users/screens/LoginScreen'), 'LoginScreen'),
  AppEntryScreen: screen(() => import('@/users/screens/AppEntryScreen'), 'AppEntryScreen'),
  OnBoardingStep1: screen(() => import('@/users/screens/OnBoardingStep1'), 'OnBoardingStep1'),
  TrialScreen: screen(() => import('@/users/screens/WebSignInScreen'), 'WebSignInScreen'),
  PasswordResetScreen: screen(() => import('@/users/screens/PasswordResetScreen'), 'PasswordResetScreen'),
  ProfileScreen: screen(() => import('@/users/screens/ProfileScreen'), 'ProfileScreen'),

  // Home
  HomeScreen: screen(() => import('@/users/screens/AccountScreen'), 'AccountScreen'),
  NorimLookAheadView: later('Look ahead'),
  NorimCentralizedItemCreationScreen: later(t.add_new),

  // Folders
  GoalDetails: later(t.folder),
  EditGoalScreen: later(t.edit_board),
  GoalsScreen: later(t.folders),

  // Tasks, habits
  MainItemsScreen: later(t.tasks),
  RoutinesScreen: later(t.habits),
  RoutineTemplatesListScreen: later(t.habits),

  // Agenda
  CalendarOpeningsScreen: later('Openings'),

  // Creation
  NewGoalStep0Screen: later(t.new_folder),
  NewBoardStep1Screen: later(t.new_folder),
  NewProjectStep1Screen: later(t.new_folder),
  NewGoalStep1Screen: later(t.new_folder),
  NewGoalStep2Screen: later(t.new_folder),
  NewGoalStep3Screen: later(t.new_folder),
  NewGoalStep4Screen: later(t.new_folder),
  NewGoalStep5Screen: later(t.new_folder),
  NewGoalStep6Screen: later(t.new_folder),
  TemplateGoalDetailsScreen: later(t.folder),
  ManageWorkspaceScreen: later('Workspace'),

  // Social
  CommentsModal: later(t.comments),
  ActivityScreen: later(t.notifications),
  TeamScreen: later(t.team),

  // Insights
  StatsScreen: later(t.stats),
  AiAssistantScreen: later(t.smart_assistant),

  // Settings, onboarding
  SettingsScreen: screen(() => import('@/users/screens/AccountScreen'), 'AccountScreen'),
  GeneralSettingsScreen: later(t.general_settings),
  AppearanceSettingsScreen: later(t.Display),
  DateTimeSettingsScreen: later(t.date_time_settings),
  SmartRemindersScreen: later(t.smart_reminders),
  SmartSchedulerSettingsScreen: later(t.smart_scheduler_settings),
  ManageCategoriesScreen: later(t.manage_categories),
  IntegrationsScreen: later(t.integrations),
  AppIntroScreen: screen(() => import('@/users/screens/AppEntryScreen'), 'AppEntryScreen'),
  InteractiveIntroScreen: later(t.welcome),
  OnBoardingStep0: screen(() => import('@/settings/screens/OnBoardingStep0'), 'OnBoardingStep0'),
  OnBoardingStep2: screen(() => import('@/users/screens/OnBoardingPassage'), 'OnBoardingPassage'),
  OnBoardingStep3: later(t.get_started),
  OnBoardingStep3_1: screen(() => import('@/users/screens/OnBoardingPassage'), 'OnBoardingPassage'),
  OnBoardingStep4: later(t.get_started),

  // Shell
  MainStaticPage: screen(() => import('./screens/MainStaticPage'), 'MainStaticPage'),
} satisfies Record<string, Screen>;

export type ScreenName = keyof typeof allScreens;

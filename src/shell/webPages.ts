import type { Addressed } from '@/navigation/rules/webAddress';
import type { ScreenName } from './allScreens';

export interface WebPage extends Addressed {
  screen: ScreenName;
  /** Only for who is signed in. */
  isGuarded?: boolean;
  /** Beside the side bar. */
  isFramed?: boolean;
}

const open = (screen: ScreenName, ...paths: string[]): WebPage => ({ screen, paths, isPrefix: true });
const guarded = (screen: ScreenName, ...paths: string[]): WebPage => ({ screen, paths, isGuarded: true });
const framed = (screen: ScreenName, ...paths: string[]): WebPage => ({ ...guarded(screen, ...paths), isFramed: true });

/** The first that fits is shown. Phone route names are addresses too, where the browser has their screen. */
export const webPages: readonly WebPage[] = [
  open('AppIntroScreen', '/noauth'),
  open('TrialScreen', '/login'),
  open('MainStaticPage', '/static'),
  open('GoalDetails', '/mobile-b'),
  open('AppEntryScreen', '/register', '/AppEntryScreen'),
  open('PasswordResetScreen', '/forgotPassword'),
  open('CalendarOpeningsScreen', '/calendar/:email'),

  open('NewGoalStep0Screen', '/NewBoardStep0'),
  open('NewGoalStep1Screen', '/NewGoalStep1'),
  open('NewGoalStep2Screen', '/NewGoalStep2'),
  open('NewGoalStep3Screen', '/NewGoalStep3'),
  open('NewGoalStep4Screen', '/NewGoalStep4'),
  open('NewGoalStep5Screen', '/NewGoalStep5'),
  open('NewGoalStep6Screen', '/NewGoalStep6'),
  open('TemplateGoalDetailsScreen', '/TemplateDetails'),
  open('GoalDetails', '/GoalDetailsScreen'),
  open('EditGoalScreen', '/board/BoardInfo'),
  open('CommentsModal', '/board/boardMessages'),
  open('GoalDetails', '/board/:id'),
  open('NewProjectStep1Screen', '/NewProjectStep1'),
  open('NewBoardStep1Screen', '/NewBoardStep1', '/newFolder'),
  open('OnBoardingStep2', '/OnBoardingStep2'),
  open('OnBoardingStep3', '/OnBoardingStep3'),
  open('OnBoardingStep3_1', '/OnBoardingStep3_1'),
  open('OnBoardingStep4', '/OnBoardingStep4'),
  open('RoutineTemplatesListScreen', '/RoutineTemplatesListScreen'),

  guarded('ProfileScreen', '/ProfileScreen'),
  // A post is read in the conversation about it.
  guarded('CommentsModal', '/CommentsModal', '/boardMessages', '/PostDetails'),

  framed('HomeScreen', '/home', '/HomeScreen', '/BottomTabs'),
  framed('GoalsScreen', '/folders', '/boards', '/BoardsScreen'),
  framed('MainItemsScreen', '/Tasks'),
  framed('SettingsScreen', '/settings'),
  framed('RoutinesScreen', '/routines/:own_cfg'),
  framed('ActivityScreen', '/activity', '/Notification'),
  framed('TeamScreen', '/team', '/TeamScreen'),
  framed('ManageWorkspaceScreen', '/ManageWorkspaceScreen'),
  framed('NorimCentralizedItemCreationScreen', '/PlusScreen'),
  framed('IntegrationsScreen', '/IntegrationsScreen'),
];

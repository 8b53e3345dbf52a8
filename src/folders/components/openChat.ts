import { AnalyticsModel } from '@/data/models/AnalyticsModel';
import { go, type ScreenNavigation } from '@/navigation/go';
import type { GoalRecord } from '../records';

/** What a folder's members say to each other. */
export function openChat(navigation: ScreenNavigation, { id, title }: GoalRecord): void {
  AnalyticsModel.logEvent('OPEN_BOARD_CHAT');
  go(navigation, 'folderMessages', { id, goal: { id, title } });
}

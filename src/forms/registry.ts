import type { ComponentType } from 'react';

export interface ScheduleConflictBadgeProps {
  _selectedDate: Date;
  /** The edited item; it doesn't conflict with itself. */
  itemId?: string;
  userIds?: string[];
  onSuggestTime: (date: Date) => void;
}

declare module '@/registry' {
  interface GlobalRegistry {
    /** Under date pickers that ask for it. The agenda's badge contains date pickers itself. */
    ScheduleConflictBadge?: ComponentType<ScheduleConflictBadgeProps>;
  }
}

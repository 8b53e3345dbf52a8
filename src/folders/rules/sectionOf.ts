/** The parts of a folder that open on their own. */
export type SectionName = 'pictures' | 'habits' | 'tasks' | 'notes' | 'members' | 'reminders';

/** Which one a notice leads to; none for kinds that have no part of their own. */
export function sectionOf(type: string | null | undefined): SectionName | null {
  if (/routine/i.test(type ?? '')) return 'habits';
  if (type === 'image') return 'pictures';
  if (type === 'task') return 'tasks';
  return type === 'note' ? 'notes' : null;
}

import type { LabelRecord } from '@/tasks/records';

export const labelText = ({ text, title }: Partial<LabelRecord>): string => text || title || '';

/** Replaces the entry with the same id; an entry without one is new and comes first. */
export function withLabel(
  labels: readonly LabelRecord[],
  edited: Partial<LabelRecord>,
  { newId, defaultColor }: { newId: () => LabelRecord['id']; defaultColor: string },
): LabelRecord[] {
  const label = { ...edited, color: edited.color || defaultColor };
  if (label.id !== undefined)
    return labels.map((old) => (old.id === label.id ? { ...old, ...label, id: old.id } : old));
  const isEmpty = !edited.text && !edited.color;
  return isEmpty ? [...labels] : [{ ...label, id: newId() }, ...labels];
}

/** Chooses an entry or gives it up. Chosen ones that have been deleted go too. */
export function toggleChosen(
  chosen: readonly LabelRecord[],
  label: LabelRecord,
  labels: readonly LabelRecord[],
): LabelRecord[] {
  const isChosen = chosen.some(({ id }) => id === label.id);
  const next = isChosen ? chosen.filter(({ id }) => id !== label.id) : [...chosen, label];
  return next.filter(({ id }) => labels.some((living) => living.id === id));
}

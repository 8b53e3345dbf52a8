import { folded } from '@/data/rules/search';
import type { RoutineCategoryRecord, RoutineTemplateRecord } from '../records';

/** The catalogue's key for a stored text: curated words are translated by it. */
export const catalogueKey = (text = ''): string => text.replaceAll(' ', '_').replaceAll('&', '');

const isIn = ({ categoryIds }: RoutineTemplateRecord, id: string): boolean => !!categoryIds?.includes(id);

/** Without those whose categories can't be seen. */
export function visibleTemplates(
  templates: readonly RoutineTemplateRecord[],
  categories: readonly RoutineCategoryRecord[],
): RoutineTemplateRecord[] {
  if (!categories.length) return [...templates];
  return templates.filter((template) => categories.some(({ id }) => isIn(template, id)));
}

export const templatesIn = (
  templates: readonly RoutineTemplateRecord[],
  category: Pick<RoutineCategoryRecord, 'id'> | null | undefined,
): RoutineTemplateRecord[] => templates.filter((template) => !category || isIn(template, category.id));

export function findTemplates(templates: readonly RoutineTemplateRecord[], query: string): RoutineTemplateRecord[] {
  const wanted = folded(query.trim());
  return templates.filter(({ routine }) =>
    [routine.title, routine.description].some((text) => folded(text ?? '').includes(wanted)),
  );
}

import { report } from '@/report';
import { templatesIn } from '../rules/library';
import { RoutineTemplatesModel } from './RoutineTemplatesModel';

/** Whether there are habits that newcomers are offered first. */
export async function hasEssentialHabits(): Promise<boolean> {
  try {
    const [categories, templates] = await Promise.all([
      RoutineTemplatesModel.getRoutineCategories(),
      RoutineTemplatesModel.getAllRoutineTemplates(),
    ]);
    const essentials = categories.find(({ isForOnBoarding }) => isForOnBoarding);
    return !!essentials && templatesIn(templates, essentials).length > 0;
  } catch (error) {
    report(error, 'looking for essential habits');
    return false;
  }
}

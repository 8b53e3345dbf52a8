import { useCallback, useEffect, useState } from 'react';
import { BOARD_TYPE } from '@/folders/records';
import { KanbanModel } from '@/projects/models/KanbanModel';
import { report } from '@/report';
import { TemplatesModel } from '../models/TemplatesModel';
import type { TemplateItem } from '../records';

async function readAll(withDrafts: boolean): Promise<TemplateItem[]> {
  const [goals, projects] = await Promise.all([
    TemplatesModel.getTemplates(withDrafts),
    KanbanModel.getAllProjectTemplates(withDrafts),
  ]);
  return [
    ...goals.map((goal) => ({ ...goal, boardType: BOARD_TYPE.GOAL })),
    ...projects.map((project) => ({ ...project, boardType: BOARD_TYPE.PROJECT })),
  ];
}

/** Goals first, the newest on top; then the projects. */
export function useTemplates({ withDrafts = false } = {}) {
  const [templates, setTemplates] = useState<TemplateItem[]>([]);
  const [state, setState] = useState<'loading' | 'failed' | 'ready'>('loading');
  const load = useCallback(async () => {
    setState('loading');
    try {
      setTemplates(await readAll(withDrafts));
      setState('ready');
    } catch (error) {
      report(error, 'reading templates');
      setState('failed');
    }
  }, [withDrafts]);
  useEffect(() => void load(), [load]);
  return { templates, setTemplates, isLoading: state === 'loading', hasFailed: state === 'failed', load };
}

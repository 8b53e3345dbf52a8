import { useCallback, useEffect, useMemo, useState } from 'react';
import { AdminModel } from '@/data/models/AdminModel';
import { report, reported } from '@/report';
import { store } from '@/store/store';
import { useComingBack } from '@/store/useComingBack';
import { RoutineTemplatesModel } from '../../models/RoutineTemplatesModel';
import type { RoutineCategoryRecord, RoutineTemplateRecord } from '../../records';
import { findTemplates, templatesIn, visibleTemplates } from '../../rules/library';

export type LibraryMode = 'normal' | 'picker' | 'admin' | 'onboarding';

export type Library = ReturnType<typeof useLibrary>;

/** The templates of all, with what is being looked for. Null: nobody wants to see them yet. */
export function useLibrary(wantedMode: LibraryMode | null) {
  const [isAdmin, setAdmin] = useState(false);
  const mode = wantedMode === 'admin' && !isAdmin ? 'normal' : wantedMode;
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  const [categories, setCategories] = useState<RoutineCategoryRecord[]>([]);
  const [templates, setTemplates] = useState<RoutineTemplateRecord[]>([]);
  const [category, setCategory] = useState<RoutineCategoryRecord | null>(null);
  /** Null while nobody searches. */
  const [query, setQuery] = useState<string | null>(null);
  const [hasDeclinedEssentials, setDeclinedEssentials] = useState(false);

  const load = useCallback(async () => {
    if (!wantedMode) return;
    // What is there stays in sight.
    const show = (next: typeof state) => setState((now) => (now === 'ready' ? now : next));
    if (store.isOffline) return show('failed');
    show('loading');
    try {
      // Whoever names this mode in an address needs the right to it.
      const isAdmin =
        wantedMode === 'admin' && (await AdminModel.amITemplateAdmin().catch(reported('asking for rights', false)));
      const [allCategories, allTemplates] = await Promise.all([
        RoutineTemplatesModel.getRoutineCategories(isAdmin),
        RoutineTemplatesModel.getAllRoutineTemplates(isAdmin),
      ]);
      setAdmin(isAdmin);
      setCategories(allCategories);
      setTemplates(isAdmin ? allTemplates : visibleTemplates(allTemplates, allCategories));
      setState('ready');
    } catch (error) {
      report(error, 'reading the habit library');
      show('failed');
    }
  }, [wantedMode]);
  useEffect(() => void load(), [load]);
  useComingBack(load);

  const isEssential = mode === 'onboarding' && !hasDeclinedEssentials;
  const shown = useMemo(() => {
    if (query !== null) return findTemplates(templates, query);
    if (isEssential)
      return templatesIn(
        templates,
        categories.find(({ isForOnBoarding }) => isForOnBoarding),
      );
    return category ? templatesIn(templates, category) : null;
  }, [query, isEssential, category, categories, templates]);

  return {
    mode,
    state,
    load,
    categories,
    category,
    choose: setCategory,
    query,
    search(words: string | null) {
      setQuery(words);
      // It finds those of all categories.
      if (words !== null) setCategory(null);
    },
    /** Null: the categories. */
    templates: shown,
    isEssential,
    showAll() {
      setDeclinedEssentials(true);
      setCategory(null);
    },
  };
}

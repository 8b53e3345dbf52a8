import { type ReactNode, useCallback, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { type, useTheme } from '@/kit/components/theme';
import { RoutineTemplatesModel } from '../../models/RoutineTemplatesModel';
import type { RoutineCategoryRecord, RoutineTemplateRecord } from '../../records';
import { CategoriesList } from './CategoriesList';
import type { Library } from './useLibrary';

type Item = RoutineCategoryRecord | RoutineTemplateRecord;

/** Publishing, deleting and sorting of templates. These tools speak English. */
export function useAdminTools({ categories, load }: Library) {
  const [sorted, setSorted] = useState<RoutineTemplateRecord | null>(null);
  const [chosen, setChosen] = useState<string[]>([]);
  const { green, quiet } = useTheme();

  const renderTools = useCallback(
    (item: Item): ReactNode => {
      const kind = 'routine' in item ? 'template' : 'category';
      const reload = () => void load();
      return (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 6, paddingVertical: 8 }}>
          {'routine' in item && (
            <Tool
              text="Assign Categories"
              onPress={() => {
                const ids = categories.map(({ id }) => id);
                const known = ids.filter((id) => item.categoryIds?.includes(id));
                setChosen(known.length ? known : ids);
                setSorted(item);
              }}
            />
          )}
          <Tool
            text={item.isPublished ? 'UnPub' : 'Pub'}
            onPress={() => RoutineTemplatesModel.publishTemplate(kind, item.id, !item.isPublished, reload)}
          />
          <Tool text="Delete" onPress={() => RoutineTemplatesModel.deleteTemplate(kind, item.id, reload)} />
        </View>
      );
    },
    [categories, load],
  );

  const close = () => setSorted(null);
  const assign = () => {
    if (!sorted) return;
    RoutineTemplatesModel.assignCategoriesToRoutine(sorted.id, chosen, () => {
      close();
      void load();
    });
  };
  const sheet = (
    <Sheet visible={!!sorted} onHide={close}>
      <View style={{ height: 500, width: '100%', alignItems: 'center', justifyContent: 'center' }}>
        <View style={{ flexDirection: 'row', justifyContent: 'center', gap: 12, paddingBottom: 16 }}>
          <NorimOfficialButton top={0} text="CONFIRM" color={green} onPress={assign} />
          <NorimOfficialButton top={0} text="Cancel" color={quiet} onPress={close} />
        </View>
        <ScrollView>
          {sorted && (
            <CategoriesList categories={categories} value={sorted.categoryIds} onSelectionChanged={setChosen} />
          )}
        </ScrollView>
      </View>
    </Sheet>
  );
  return { renderTools, sheet };
}

function Tool({ text, onPress }: { text: string; onPress: () => void }) {
  const { line, surface } = useTheme();
  return (
    <TouchableButton
      onPress={onPress}
      hitSlop={4}
      style={{
        borderWidth: 1,
        borderColor: line,
        borderRadius: 8,
        paddingHorizontal: 10,
        paddingVertical: 6,
        backgroundColor: surface,
      }}
    >
      <NorimText text={text} style={type('note')} />
    </TouchableButton>
  );
}

import { useCallback, useMemo, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { CheckBox } from '@/kit/components/CheckBox';
import { NorimOpacityButton } from '@/kit/components/NorimOpacityButton';
import { NorimText } from '@/kit/components/NorimText';
import { ReadingList } from '@/kit/components/readingList/ReadingList';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { type, useTheme } from '@/kit/components/theme';

interface Recipe {
  id: number;
  title: string;
  text: string;
}

const WORDS = 'Keep the fish soup. Taste the mains with Lina and write the prices on the board by the door. ';

const MONTHS = ['January', 'February', 'March', 'April', 'May', 'June', 'July', 'August', 'September', 'October'];

const exampleSections = (count: number) =>
  MONTHS.map((title, month) => ({
    title,
    rows: Array.from({ length: count / MONTHS.length }, (_, index): Recipe => {
      const id = (month * count) / MONTHS.length + index + 1;
      return { id, title: `Recipe ${id}`, text: WORDS.slice(0, 20 + ((id * 37) % 170)) };
    }),
  }));

type State = 'full' | 'loading' | 'empty' | 'failed';

/** A thousand rows at `?list`, and what stands there when there are none. */
export function ListGallery() {
  const { ground } = useTheme();
  const { height } = useWindowDimensions();
  const [state, setState] = useState<State>('full');
  const [refreshed, setRefreshed] = useState(0);
  const [done, setDone] = useState<ReadonlySet<number>>(new Set());
  const all = useMemo(() => exampleSections(1000), []);
  const renderRow = useCallback(
    (recipe: Recipe) => (
      <RecipeRow
        recipe={recipe}
        isDone={done.has(recipe.id)}
        onTick={() =>
          setDone(
            (now) => new Set(now.has(recipe.id) ? [...now].filter((id) => id !== recipe.id) : [...now, recipe.id]),
          )
        }
      />
    ),
    [done],
  );
  return (
    <View style={{ height, paddingTop: 16, backgroundColor: ground }}>
      <View style={{ flexDirection: 'row', gap: 8, paddingHorizontal: 18, paddingBottom: 16 }}>
        {(['full', 'loading', 'empty', 'failed'] as const).map((name) => (
          <NorimOpacityButton key={name} text={name} onPress={() => setState(name)} />
        ))}
      </View>
      <View style={{ flex: 1, width: '100%', maxWidth: 700, alignSelf: 'center' }}>
        <ReadingList
          sections={state === 'full' ? all : []}
          keyOf={keyOf}
          renderRow={renderRow}
          isLoading={state === 'loading'}
          problem={state === 'failed' ? { title: "Your recipes didn't load", text: 'Check your connection.' } : null}
          onRetry={() => setState('full')}
          onRefresh={async () => {
            await new Promise((later) => setTimeout(later, 900));
            setRefreshed((times) => times + 1);
          }}
          header={
            <NorimText
              text={refreshed ? `Recipes, refreshed ${refreshed}` : 'Recipes'}
              style={[type('screen'), { paddingHorizontal: 18, paddingBottom: 16 }]}
            />
          }
        />
      </View>
    </View>
  );
}

const keyOf = ({ id }: Recipe) => `${id}`;

function RecipeRow({ recipe, isDone, onTick }: { recipe: Recipe; isDone: boolean; onTick: () => void }) {
  const { inkSoft, surface } = useTheme();
  return (
    <View style={{ flexDirection: 'row', borderRadius: 12, backgroundColor: surface, paddingRight: 16 }}>
      <CheckBox label={`${recipe.title} is done`} isChecked={isDone} onChange={onTick} />
      <TouchableButton style={{ flex: 1, paddingVertical: 12, borderRadius: 12 }}>
        <NorimText text={recipe.title} style={type('item')} />
        <NorimText text={recipe.text} style={[type('body'), { color: inkSoft }]} />
      </TouchableButton>
    </View>
  );
}

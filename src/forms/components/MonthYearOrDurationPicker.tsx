import moment from 'moment';
import { useEffect, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { useReducedMotion } from 'react-native-reanimated';
import { monthInWords } from '@/dates/models/inWords';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { Problem } from '@/kit/components/Problem';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, onFill, type, useTheme } from '@/kit/components/theme';
import { useColumnWidth } from '@/kit/components/useColumnWidth';
import { withHaptic } from '@/kit/models/onMakeHapticImpact';
import { Ntrans } from '@/translations/Ntrans';
import { RadioGroup } from './RadioGroup';

interface SharedProps {
  /** The start of the first column: months from 0, or hours. */
  month?: number;
  /** The start of the second one: years, or minutes. */
  year?: number;
  justYears?: boolean;
  justMonths?: boolean;
}

interface MonthYearProps extends SharedProps {
  isDuration?: false;
  onSelectedDateConfirmed?: (chosen: { month: number; year: number }) => void;
}

interface DurationProps extends SharedProps {
  isDuration: true;
  /** Each minute in place of each fifth. */
  smallIncrementMinutes?: boolean;
  onSelectedDateConfirmed?: (chosen: { hours: number; minutes: number }) => void;
}

interface Entry {
  value: number;
  text: string;
}

const MONTHS = 'january february march april may june july august september october november december'.split(' ');

const numbers = (from: number, to: number, step = 1): Entry[] =>
  Array.from({ length: Math.floor((to - from) / step) + 1 }, (_, index) => from + index * step).map((value) => ({
    value,
    text: `${value}`,
  }));

const months = (): Entry[] => MONTHS.map((name, value) => ({ value, text: Ntrans.getByBuiltKey(name) ?? name }));

/** Two columns to choose a month and a year from, or a duration. */
export function MonthYearOrDurationPicker(props: MonthYearProps | DurationProps) {
  const columnWidth = useColumnWidth();
  const now = moment();
  const t = Ntrans.getAll();
  const [first, setFirst] = useState(props.month ?? now.month());
  const [second, setSecond] = useState(props.year ?? now.year());
  const [isRefused, setIsRefused] = useState(false);
  const { isDuration } = props;
  const firstEntries = isDuration ? numbers(0, 12) : months();
  const secondEntries = isDuration
    ? numbers(0, props.smallIncrementMinutes ? 59 : 55, props.smallIncrementMinutes ? 1 : 5)
    : numbers(now.year() - 10, now.year() + 9);

  const confirm = () => {
    if (!props.isDuration) return props.onSelectedDateConfirmed?.({ month: first, year: second });
    // Some minutes before something may be none; a length can't.
    if (first || second || props.justYears) return props.onSelectedDateConfirmed?.({ hours: first, minutes: second });
    setIsRefused(true);
  };

  return (
    <View style={{ width: '100%', maxWidth: columnWidth, alignSelf: 'center' }}>
      {!isDuration && (
        <NorimText
          text={monthInWords([second, first])}
          style={[type('screen'), { textAlign: 'center', marginBottom: 20, paddingHorizontal: 36 }]}
        />
      )}
      <View style={{ flexDirection: 'row', justifyContent: 'center', gap: 16 }}>
        {!props.justYears && (
          <Column
            title={isDuration ? Ntrans.getT(t.hours) : undefined}
            width={isDuration ? 110 : 180}
            entries={firstEntries}
            chosen={first}
            onChoose={setFirst}
          />
        )}
        {!props.justMonths && (
          <Column
            title={isDuration ? Ntrans.getT(t.minutes) : undefined}
            width={110}
            entries={secondEntries}
            chosen={second}
            onChoose={setSecond}
          />
        )}
      </View>
      {isRefused && !first && !second && <Problem text={Ntrans.getT(t.select_valid_duration)} />}
      <NorimOfficialButton text={Ntrans.getT(t.ok)} onPress={confirm} />
    </View>
  );
}

const CELL = 44;
const SHOWN = 4.5;

interface ColumnProps {
  title?: string;
  width: number;
  entries: Entry[];
  chosen: number;
  onChoose: (value: number) => void;
}

function Column({ title, width, entries, chosen, onChoose }: ColumnProps) {
  const { chosenFill, ink, sunk } = useTheme();
  const list = useRef<ScrollView>(null);
  const index = entries.findIndex(({ value }) => value === chosen);
  const isFirst = useRef(true);
  const still = useReducedMotion();
  useEffect(() => {
    // The chosen entry stands in the middle, its neighbours in sight.
    const y = Math.max(0, (index - (SHOWN - 1) / 2) * CELL);
    list.current?.scrollTo({ y, animated: !isFirst.current && !still });
    isFirst.current = false;
  }, [index, still]);
  return (
    <View style={{ width }}>
      {title && <NorimText text={title} style={[type('strong'), { textAlign: 'center', marginBottom: 8 }]} />}
      <ScrollView
        ref={list}
        nestedScrollEnabled
        showsVerticalScrollIndicator={false}
        style={{ height: SHOWN * CELL, borderRadius: 12, backgroundColor: sunk }}
      >
        <RadioGroup aria-label={title}>
          {entries.map(({ value, text }) => {
            const isChosen = value === chosen;
            return (
              <TouchableButton
                key={value}
                role="radio"
                aria-checked={isChosen}
                onPress={withHaptic(() => onChoose(value))}
                style={{ height: CELL, padding: 4 }}
              >
                <View
                  style={{
                    flex: 1,
                    borderRadius: 10,
                    alignItems: 'center',
                    justifyContent: 'center',
                    backgroundColor: isChosen ? chosenFill : 'transparent',
                  }}
                >
                  <NorimText
                    text={text}
                    style={[font(isChosen ? 'bold' : 'regular'), { fontSize: 16 }, isChosen ? onFill : { color: ink }]}
                  />
                </View>
              </TouchableButton>
            );
          })}
        </RadioGroup>
      </ScrollView>
    </View>
  );
}

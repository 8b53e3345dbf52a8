import { rhythmInWords } from '@/dates/models/inWords';
import { FormSwitch } from '@/forms/components/FormSwitch';
import { FormLabel, FormSection } from '@/forms/components/formRows';
import { RecurrenceControl } from '@/forms/components/recurrence/RecurrenceControl';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';
import type { Milliseconds } from '../records';
import type { EventForm } from '../rules/eventForm';

type Rhythm = Pick<EventForm, 'isRecurrent' | 'selectedFrequency' | 'interval' | 'chosenDays' | 'requiredDaysOfMonth'>;

interface RepeatRowProps {
  rhythm: Rhythm;
  change: (next: Partial<Rhythm>) => void;
  isReadOnly: boolean;
  color: string | null;
  /** Whose day a yearly item repeats. Without it nothing repeats yearly. */
  start?: Milliseconds;
}

/** Whether and how often an event or task repeats. */
export function RepeatRow({ rhythm, change, isReadOnly, color, start }: RepeatRowProps) {
  const { iconSoft } = useTheme();
  const t = Ntrans.getAll();
  if (isReadOnly) {
    return (
      <FormSection>
        <FeatherIcon name="refresh-cw" size={16} color={iconSoft} />
        <NorimText text={rhythmInWords({ ...rhythm, start })} style={[type('body'), { flexShrink: 1 }]} />
      </FormSection>
    );
  }
  return (
    <>
      <FormSection>
        <FormLabel text={Ntrans.getT(t.repeats)} />
        <FormSwitch
          value={rhythm.isRecurrent}
          gradients={color ? [color] : undefined}
          onSwitch={(isRecurrent) => change({ isRecurrent })}
        />
      </FormSection>
      {rhythm.isRecurrent && (
        <RecurrenceControl
          isRecurrent
          showRecurrenceToggler={false}
          showTitle={false}
          refusal={t.repeats_need_a_day}
          controlsColor={color ?? undefined}
          disabledIntervals={start === undefined ? ['YEARLY'] : undefined}
          selectedCalendarDate={start}
          selectedFrequency={rhythm.selectedFrequency}
          setSelectedFrequency={(selectedFrequency) => change({ selectedFrequency })}
          interval={rhythm.interval}
          setInterval={(interval) => change({ interval })}
          chosenDays={rhythm.chosenDays}
          setChosenDays={(days) => {
            const chosenDays = days.filter((day) => typeof day === 'object');
            // A monthly rule reports the days of the month here, too.
            if (chosenDays.length || !days.length) change({ chosenDays });
          }}
          requiredDaysOfMonth={rhythm.requiredDaysOfMonth}
          setRequiredDaysOfTheMonth={(requiredDaysOfMonth) => change({ requiredDaysOfMonth })}
        />
      )}
    </>
  );
}

import { FormArea, FormLabel, FormSection } from '@/forms/components/formRows';
import { RecurrenceControl } from '@/forms/components/recurrence/RecurrenceControl';
import { Ntrans } from '@/translations/Ntrans';
import { type HabitDraft, withFrequency } from '../../rules/habitDraft';
import type { ChangeHabit } from './useHabitDraft';

interface FrequencyRowsProps {
  draft: HabitDraft;
  change: ChangeHabit;
}

/** On which days. */
export function FrequencyRows({ draft, change }: FrequencyRowsProps) {
  return (
    <FormArea>
      <FormSection>
        <FormLabel text={Ntrans.getT(Ntrans.getAll().frequency)} />
      </FormSection>
      <RecurrenceControl
        showRecurrenceToggler={false}
        showTitle={false}
        controlsColor={draft.bgColors[0]}
        disabledIntervals={['YEARLY']}
        selectedFrequency={draft.frequency}
        setSelectedFrequency={(frequency) => change(withFrequency(draft, frequency))}
        interval={draft.interval}
        setInterval={(interval) => change({ interval })}
        chosenDays={draft.chosenDays}
        setChosenDays={(days) => {
          // Days of the month come along here, too.
          const weekDays = days.filter((day) => typeof day === 'object');
          if (weekDays.length) change({ chosenDays: weekDays });
        }}
        requiredDaysOfMonth={draft.requiredDaysOfMonth}
        setRequiredDaysOfTheMonth={(requiredDaysOfMonth) => change({ requiredDaysOfMonth })}
      />
    </FormArea>
  );
}

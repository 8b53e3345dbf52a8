import { rhythmInWords } from '@/dates/models/inWords';
import { FormSwitch } from '@/forms/components/FormSwitch';
import { FormLabel, FormSection } from '@/forms/components/formRows';
import { RecurrenceControl } from '@/forms/components/recurrence/RecurrenceControl';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';
import type { RowProps } from '../editorProps';

export function RepeatRow({ draft, change, isReadOnly }: RowProps) {
  const { iconSoft } = useTheme();
  const t = Ntrans.getAll();
  if (isReadOnly) {
    return (
      <FormSection>
        <FeatherIcon name="refresh-cw" size={16} color={iconSoft} />
        <NorimText text={rhythmInWords(draft)} style={[type('body'), { flexShrink: 1 }]} />
      </FormSection>
    );
  }
  return (
    <>
      <FormSection>
        <FormLabel text={Ntrans.getT(t.repeats)} />
        <FormSwitch
          value={draft.isRecurrent}
          gradients={draft.cover ? [draft.cover] : undefined}
          onSwitch={(isRecurrent) => change({ isRecurrent })}
        />
      </FormSection>
      {draft.isRecurrent && (
        <RecurrenceControl
          isRecurrent
          showRecurrenceToggler={false}
          showTitle={false}
          disabledIntervals={['YEARLY']}
          selectedFrequency={draft.selectedFrequency}
          setSelectedFrequency={(selectedFrequency) => change({ selectedFrequency })}
          interval={draft.interval}
          setInterval={(interval) => change({ interval })}
          chosenDays={draft.chosenDays}
          setChosenDays={(days) => {
            const chosenDays = days.filter((day) => typeof day === 'object');
            // A monthly rule reports the days of the month here, too.
            if (chosenDays.length || !days.length) change({ chosenDays });
          }}
          requiredDaysOfMonth={draft.requiredDaysOfMonth}
          setRequiredDaysOfTheMonth={(requiredDaysOfMonth) => change({ requiredDaysOfMonth })}
        />
      )}
    </>
  );
}

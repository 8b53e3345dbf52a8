import moment from 'moment';
import { rhythmInWords } from '@/dates/models/inWords';
import { FormSwitch } from '@/forms/components/FormSwitch';
import { FormLabel, FormSection } from '@/forms/components/formRows';
import { RecurrenceControl } from '@/forms/components/recurrence/RecurrenceControl';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';
import type { EventRowProps } from './rowProps';

export function RepeatRow({ form, change, isReadOnly }: EventRowProps) {
  const { iconSoft } = useTheme();
  const t = Ntrans.getAll();
  if (isReadOnly) {
    const isYearly = form.selectedFrequency.value === 'yearly';
    const yearly = `${Ntrans.getT(t.reoccurs_every)} ${Ntrans.getT(t.year_on)} ${moment(form.start).format('DD-MMM')}`;
    return (
      <FormSection>
        <FeatherIcon name="refresh-cw" size={16} color={iconSoft} />
        <NorimText text={isYearly ? yearly : rhythmInWords(form)} style={[type('body'), { flexShrink: 1 }]} />
      </FormSection>
    );
  }
  return (
    <>
      <FormSection>
        <FormLabel text={Ntrans.getT(t.repeats)} />
        <FormSwitch
          value={form.isRecurrent}
          gradients={form.color ? [form.color] : undefined}
          onSwitch={(isRecurrent) => change({ isRecurrent })}
        />
      </FormSection>
      {form.isRecurrent && (
        <RecurrenceControl
          isRecurrent
          showRecurrenceToggler={false}
          showTitle={false}
          controlsColor={form.color ?? undefined}
          selectedCalendarDate={form.start}
          selectedFrequency={form.selectedFrequency}
          setSelectedFrequency={(selectedFrequency) => change({ selectedFrequency })}
          interval={form.interval}
          setInterval={(interval) => change({ interval })}
          chosenDays={form.chosenDays}
          setChosenDays={(days) => {
            const chosenDays = days.filter((day) => typeof day === 'object');
            // A monthly rule reports the days of the month here, too.
            if (chosenDays.length || !days.length) change({ chosenDays });
          }}
          requiredDaysOfMonth={form.requiredDaysOfMonth}
          setRequiredDaysOfTheMonth={(requiredDaysOfMonth) => change({ requiredDaysOfMonth })}
        />
      )}
    </>
  );
}

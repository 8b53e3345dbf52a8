import moment, { type Moment, type MomentInput } from 'moment';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimOpacityButton } from '@/kit/components/NorimOpacityButton';
import { onMakeHapticImpact } from '@/kit/models/onMakeHapticImpact';
import { Ntrans } from '@/translations/Ntrans';
import { startOfNamedDay } from '../rules/pickedDate';
import { MonthCalendar } from './MonthCalendar';

interface DayPickerSheetProps {
  visible?: boolean;
  title?: string;
  /** Opens its month. */
  selectedDate?: MomentInput;
  /** Earlier days can't be chosen. */
  minDate?: MomentInput;
  /** The tapped day at local midnight; null from the remove button. */
  onSelectDate?: (day: Moment | null) => void;
  onHide?: () => void;
  showRemoveDateOption?: boolean;
  removeOptionText?: string;
}

/** Takes a day by one tap. */
export function DayPickerSheet({
  visible = false,
  title = '',
  selectedDate,
  minDate,
  onSelectDate,
  onHide,
  showRemoveDateOption = false,
  removeOptionText = Ntrans.getT(Ntrans.getAll().remove_due_date_and_close),
}: DayPickerSheetProps) {
  const choose = (day: Moment | null) => {
    onSelectDate?.(day);
    onHide?.();
  };
  return (
    <Sheet size="small" visible={visible} title={title} onHide={onHide}>
      <MonthCalendar
        selected={selectedDate ? moment(selectedDate).format('YYYY-MM-DD') : undefined}
        minDay={minDate ? moment(minDate).format('YYYY-MM-DD') : undefined}
        onSelect={(day) => {
          onMakeHapticImpact();
          choose(startOfNamedDay(day));
        }}
      />
      {showRemoveDateOption && (
        <NorimOpacityButton
          text={removeOptionText}
          onPress={() => choose(null)}
          style={{ marginTop: 20, alignSelf: 'center' }}
        />
      )}
    </Sheet>
  );
}

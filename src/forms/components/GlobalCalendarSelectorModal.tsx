import type { Moment } from 'moment';
import { CuteBottomModalForSmallModals } from '@/kit/components/modals/CuteBottomModalForSmallModals';
import { NorimOpacityButton } from '@/kit/components/NorimOpacityButton';
import { onMakeHapticImpact } from '@/kit/models/onMakeHapticImpact';
import { startOfNamedDay } from '../rules/pickedDate';
import { MonthCalendar } from './MonthCalendar';

interface GlobalCalendarSelectorModalProps {
  visible?: boolean;
  title?: string;
  /** The tapped day at local midnight; null from the remove button. */
  onSelectDate?: (day: Moment | null) => void;
  onHide?: () => void;
  showRemoveDateOption?: boolean;
  removeOptionText?: string;
}

/** Takes a day by one tap. */
export function GlobalCalendarSelectorModal({
  visible = false,
  title = '',
  onSelectDate,
  onHide,
  showRemoveDateOption = false,
  removeOptionText = 'Remove due date and close',
}: GlobalCalendarSelectorModalProps) {
  const choose = (day: Moment | null) => {
    onSelectDate?.(day);
    onHide?.();
  };
  return (
    <CuteBottomModalForSmallModals visible={visible} title={title} onHide={onHide}>
      <MonthCalendar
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
    </CuteBottomModalForSmallModals>
  );
}

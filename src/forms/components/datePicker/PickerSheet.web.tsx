import { Sheet } from '@/kit/components/modals/Sheet';
import { Problem } from '@/kit/components/Problem';
import { isPureWeb } from '@/kit/models/platform';
import { DayPickerSheet } from '../DayPickerSheet';
import { useDraft } from '../useDraft';
import type { PickerSheetProps } from './pickerSheetProps';
import { TimeFields } from './TimeFields';

/** Days come from a calendar. For all else browsers ask for the time of day alone. */
export function PickerSheet(props: PickerSheetProps) {
  if (props.mode !== 'date') return <TimeDialog {...props} />;
  return (
    <DayPickerSheet
      visible={props.isOpen}
      selectedDate={props.value}
      minDate={props.minDate}
      onSelectDate={(day) => day && props.onConfirm(day)}
      onHide={props.onClose}
    />
  );
}

function TimeDialog({ isOpen, value, problem, onConfirm, onClose }: PickerSheetProps) {
  const [time, setTime] = useDraft(isOpen, { hours: value.getHours(), minutes: value.getMinutes() });
  return (
    <Sheet
      visible={isOpen}
      title="Select time"
      hidesCloseButton
      style={{ width: 400 }}
      onCancel={onClose}
      onOk={() => onConfirm(time)}
      onHide={onClose}
    >
      <TimeFields autoFocus={isPureWeb()} value={time} onChange={setTime} onSubmit={() => onConfirm(time)} />
      {problem && <Problem text={problem} />}
    </Sheet>
  );
}

import moment from 'moment';
import { Sheet } from '@/kit/components/modals/Sheet';
import { Problem } from '@/kit/components/Problem';
import { Ntrans } from '@/translations/Ntrans';
import { changeDay, changeTime, startOfNamedDay } from '../../rules/pickedDate';
import { MonthCalendar } from '../MonthCalendar';
import { useDraft } from '../useDraft';
import type { PickerSheetProps } from './pickerSheetProps';
import { TimeFields } from './TimeFields';

const named = (date: Date) => moment(date).format('YYYY-MM-DD');

/** Stands in for the phone's own pickers, which draw nothing in a browser, and answers as they do. */
export function PickerSheet({ mode, isOpen, value, minDate, problem, onConfirm, onClose }: PickerSheetProps) {
  const [picked, setPicked] = useDraft(isOpen, value);
  return (
    <Sheet
      size="small"
      visible={isOpen}
      saveTitle={Ntrans.getT(Ntrans.getAll().set)}
      onSave={() => onConfirm(picked)}
      onHide={onClose}
    >
      {mode !== 'time' && (
        <MonthCalendar
          selected={named(picked)}
          minDay={minDate && named(minDate)}
          onSelect={(day) => setPicked(changeDay(picked, startOfNamedDay(day)).toDate())}
        />
      )}
      {mode !== 'date' && (
        <TimeFields
          value={{ hours: picked.getHours(), minutes: picked.getMinutes() }}
          onChange={(time) => setPicked(changeTime(picked, time).toDate())}
        />
      )}
      {problem && <Problem text={problem} />}
    </Sheet>
  );
}

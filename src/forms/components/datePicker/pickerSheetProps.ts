import type { PickedDate, PickerMode } from '../../rules/pickedDate';

export interface PickerSheetProps {
  mode: PickerMode;
  isOpen: boolean;
  /** What the picker starts from. */
  value: Date;
  minDate?: Date;
  /** Why what was picked last isn't taken. */
  problem?: string;
  onConfirm: (picked: PickedDate) => void;
  onClose: () => void;
}

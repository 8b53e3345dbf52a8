export interface ToggleProps {
  /** For screen readers. */
  label: string;
  value: boolean;
  color: string;
  disabled?: boolean;
  onChange?: (isOn: boolean) => void;
}

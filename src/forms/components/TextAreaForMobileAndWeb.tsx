import { NorimTextField } from './NorimTextField';

interface TextAreaForMobileAndWebProps {
  placeholder?: string;
  height?: number;
  onChangeText: (text: string) => void;
}

/** A box for a description. It starts empty and holds its own text. */
export function TextAreaForMobileAndWeb({
  placeholder = 'start typing...',
  height = 200,
  onChangeText,
}: TextAreaForMobileAndWebProps) {
  return <NorimTextField multiline placeholder={placeholder} onChangeText={onChangeText} _style={{ height }} />;
}

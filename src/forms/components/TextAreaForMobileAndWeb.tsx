import { Ntrans } from '@/translations/Ntrans';
import { NorimTextField } from './NorimTextField';

interface TextAreaForMobileAndWebProps {
  placeholder?: string;
  height?: number;
  onChangeText: (text: string) => void;
}

/** A box for a description. It starts empty and holds its own text. */
export function TextAreaForMobileAndWeb({
  placeholder = Ntrans.getT(Ntrans.getAll().start_typing_here_dotdot),
  height = 200,
  onChangeText,
}: TextAreaForMobileAndWebProps) {
  return <NorimTextField multiline placeholder={placeholder} onChangeText={onChangeText} _style={{ height }} />;
}

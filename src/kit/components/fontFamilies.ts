import { useFonts } from '@expo-google-fonts/poppins/useFonts';
import cormorantBold from '../../../assets/fonts/CormorantUpright-Bold.ttf';
import cormorantMedium from '../../../assets/fonts/CormorantUpright-Medium.ttf';
import cormorantRegular from '../../../assets/fonts/CormorantUpright-Regular.ttf';
import maliBold from '../../../assets/fonts/Mali-Bold.ttf';
import maliMedium from '../../../assets/fonts/Mali-Medium.ttf';
import maliRegular from '../../../assets/fonts/Mali-Regular.ttf';
import monoBold from '../../../assets/fonts/RobotoMono-Bold.ttf';
import monoMedium from '../../../assets/fonts/RobotoMono-Medium.ttf';
import monoRegular from '../../../assets/fonts/RobotoMono-Regular.ttf';

/** Poppins is always there. */
const FACES: Record<string, Record<string, number>> = {
  Poppins: {},
  Mali: { 'Mali-Regular': maliRegular, 'Mali-Medium': maliMedium, 'Mali-Bold': maliBold },
  RobotoMono: { 'RobotoMono-Regular': monoRegular, 'RobotoMono-Medium': monoMedium, 'RobotoMono-Bold': monoBold },
  CormorantUpright: {
    'CormorantUpright-Regular': cormorantRegular,
    'CormorantUpright-Medium': cormorantMedium,
    'CormorantUpright-Bold': cormorantBold,
  },
};

/** What people choose from, on phones. */
export const FONT_FAMILIES: readonly string[] = Object.keys(FACES);

export const facesOf = (family: string | null): Record<string, number> => FACES[family ?? ''] ?? {};

/** True once samples of all can be drawn. */
export function useAllFamilies(): boolean {
  const [loaded, error] = useFonts(Object.assign({}, ...Object.values(FACES)));
  return loaded || !!error;
}

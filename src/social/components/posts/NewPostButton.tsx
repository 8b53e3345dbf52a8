import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { GlobalFabButton } from '@/kit/components/smallButtons';
import { Ntrans } from '@/translations/Ntrans';
import { useRoomBesideTitle } from '../useRoomBesideTitle';

/** For the page's title where there is room; else it floats at the lower right of its parent. */
export function NewPostButton({ onPress }: { onPress: () => void }) {
  const isBesideTitle = useRoomBesideTitle();
  const label = Ntrans.getT(Ntrans.getAll().new_post);
  return isBesideTitle ? (
    <NorimOfficialButton text={label} onPress={onPress} top={0} height={44} sidePadding={24} />
  ) : (
    <GlobalFabButton accessibilityLabel={label} callBack={onPress} />
  );
}

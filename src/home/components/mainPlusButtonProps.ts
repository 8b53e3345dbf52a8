import type { ParamsOf, ScreenNavigation } from '@/navigation/go';

type Opening = NonNullable<ParamsOf<'add'>>;

export interface MainPlusButtonProps extends Pick<Opening, 'selectedCat' | 'day'> {
  /** Under this name sheets hide it and bring it back. */
  name: 'mainPlusButton1' | 'mainPlusButton2';
  navigation: ScreenNavigation;
}

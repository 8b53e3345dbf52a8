import { LocalStore } from '@/data/LocalStore';
import { store } from '@/store/store';

/** From here on the home screen greets the person as a new one. */
export function endOnboarding(): void {
  void LocalStore.setItem('SUGGEST_ME_TO_TAKE_BREAKS', 'FALSE');
  store.set({ isOnBoarding: true });
  void store.reload();
}

import type { Persistence } from 'firebase/auth';
import { state } from '@/store/state';
import { heedOtherTabs } from './heedOtherTabs';
import { phoneStorage } from './phoneStorage';

/** What the phones' build of the package has and its browser build lacks: the user in the phone's own store. */
class PhonePersistence implements Persistence {
  static readonly type = 'LOCAL';
  readonly type = 'LOCAL';

  async _isAvailable(): Promise<boolean> {
    return true;
  }
  _set(key: string, value: unknown): Promise<void> {
    return phoneStorage.setItem(key, JSON.stringify(value));
  }
  async _get(key: string): Promise<unknown> {
    const kept = await phoneStorage.getItem(key);
    return kept ? JSON.parse(kept) : null;
  }
  _remove(key: string): Promise<void> {
    return phoneStorage.removeItem(key);
  }
  /** A browser has several tabs of one phone. Who signs out in one does so in all, and nothing of theirs stays there. */
  _addListener(key: string): void {
    const leave = () => {
      // What is kept when a page is left would come after all else was removed.
      state.changePerson('');
      window.location.reload();
    };
    window.addEventListener('storage', ({ key: changed, oldValue, newValue }) => {
      const { id } = state.get().currentUser;
      if (id && changed?.endsWith(key) && !newValue && oldValue?.includes(id)) leave();
    });
    // "Back" may show a page just as it was left, with its client, and it has heard of nothing since.
    window.addEventListener('pageshow', async ({ persisted }) => {
      const { id } = state.get().currentUser;
      if (persisted && id && !(await phoneStorage.getItem(key))?.includes(id)) leave();
    });
  }
  _removeListener(): void {}
}

export const authPersistence = heedOtherTabs(PhonePersistence as unknown as Persistence);

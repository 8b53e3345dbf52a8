import type { Question } from './models/showGlobalConfirm';

declare module '@/registry' {
  interface GlobalRegistry {
    /** The one alert sheet of phones, there while it is mounted. */
    mainAlertModal?: { ask(question: Question): void; hide(): void };
    showConfettiView?: () => void;
  }
}

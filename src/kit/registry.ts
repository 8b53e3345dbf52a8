import type { Question } from './models/showGlobalConfirm';

declare module '@/registry' {
  interface GlobalRegistry {
    /** Asks what somebody has to confirm. There while it is mounted. */
    questionDialog?: { ask(question: Question): void; hide(): void };
    showConfettiView?: () => void;
  }
}

declare module '@/registry' {
  interface GlobalRegistry {
    /** Somebody is on the way through sign-up. A restart forgets it. */
    isSignupInProgress?: boolean;
    /** Of the client store: points were given, so it reads today's figures again. */
    updatePoints?: (points?: number) => void;
  }
}

export {};

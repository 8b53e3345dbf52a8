declare module '@/registry' {
  interface GlobalRegistry {
    /** Of the client store: points were given, so it reads today's figures again. */
    updatePoints?: (points?: number) => void;
  }
}

export {};

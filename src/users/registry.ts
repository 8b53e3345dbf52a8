declare module '@/registry' {
  interface GlobalRegistry {
    /** Of the client store: points were given, so it reads today's figures again. */
    updatePoints?: (points?: number) => void;
    /** Mails a code to the person's own address and asks for it. False if they give up or no mail went out. */
    askForOwnCode?: (email: string) => Promise<boolean>;
  }
}

export {};

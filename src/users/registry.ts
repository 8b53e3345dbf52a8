declare module '@/registry' {
  interface GlobalRegistry {
    /** Mails a code to the person's own address and asks for it. False if they give up or no mail went out. */
    askForOwnCode?: (email: string) => Promise<boolean>;
  }
}

export {};

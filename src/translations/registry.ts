declare module '@/registry' {
  interface GlobalRegistry {
    /** The device's language as last asked for, such as "pt-BR". */
    currentUserLang?: string;
  }
}

export {};

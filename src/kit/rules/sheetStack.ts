export interface StackedName {
  name: string;
  status: 'ready' | 'prepare';
}

/** The sheets of a stack in order: the open ones, then those that are only being prepared. */
export function concatOpenedAndPrepared(opened: string[], prepared: string[]): StackedName[] {
  return [
    ...opened.map((name): StackedName => ({ name, status: 'ready' })),
    ...prepared.filter((name) => !opened.includes(name)).map((name): StackedName => ({ name, status: 'prepare' })),
  ];
}

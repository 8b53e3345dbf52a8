type Operation = (...asked: never[]) => Promise<unknown>;

/** An operation of a file that is loaded when somebody first calls it. */
export const whenCalled = <Module extends Record<Name, Operation>, Name extends string>(
  load: () => Promise<Module>,
  name: Name,
): Module[Name] => (async (...asked: never[]) => (await load())[name](...asked)) as Module[Name];

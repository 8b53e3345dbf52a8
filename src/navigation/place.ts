/** One screen of the app: how it is reached, and what it can be told. */
export interface Place<Params extends object | undefined = undefined> {
  /** In English; the browser names its tab after it. */
  title: string;
  /** Its file exports the screen and nothing else. */
  screen: () => Promise<object>;
  /** Its names on phones, the one to open it by first. Each is a screen of its own on the stack. */
  phone?: readonly string[];
  /** Its addresses in the browser, the one to open it by first. ":id" stands for the parameter `id`. */
  web?: readonly string[];
  /** Needs no sign-in. Longer addresses lead here too. */
  isPublic?: boolean;
  /** Beside the browser's side bar. */
  hasSideBar?: boolean;
  /** On phones. Other screens come from the side. */
  comesFromBelow?: boolean;
  /** An iPhone's finger from the edge doesn't close it: it would take along what was written, without a question. */
  isForm?: boolean;
  /** A sheet, behind which the screen before stays in sight. */
  isSheet?: boolean;
  /** In the browser: a card over the page before, which stays as it is. */
  isOverPage?: boolean;
  /** Never there: only carries the type. */
  takes?: (params: Params) => void;
}

/** `place<{ userId?: string }>({ … })`; without a type it takes no parameters. */
export const place = <Params extends object | undefined = undefined>(
  description: Omit<Place, 'takes'>,
): Place<Params> => description;

/** The page that asked for a sign-in. */
export interface Origin {
  pathname: string;
  search: string;
  /** It is a folder, and the person has said there that they want to join it. */
  isToJoin?: boolean;
}

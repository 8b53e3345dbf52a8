/** Makes an element as the toolkit's own views do, without their ears. */
declare module 'react-native-web/dist/exports/createElement' {
  import type { ReactElement } from 'react';
  export default function createElement(element: string, props: object): ReactElement;
}

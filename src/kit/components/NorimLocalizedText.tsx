import type { ComponentProps } from 'react';
import { NorimText } from './NorimText';

/** The words of templates and people. They have no translation yet; here is where one would come in. */
export function NorimLocalizedText(props: ComponentProps<typeof NorimText>) {
  return <NorimText {...props} />;
}

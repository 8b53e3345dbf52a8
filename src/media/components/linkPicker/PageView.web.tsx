import type { PageViewProps } from './pageViewProps';

/** Where the person goes from there, browsers keep to themselves. */
export function PageView({ url, onLoad, onError }: PageViewProps) {
  return (
    <iframe
      title={url}
      src={url}
      sandbox="allow-scripts allow-forms"
      referrerPolicy="no-referrer"
      onLoad={onLoad}
      onError={onError}
      style={{ flex: 1, width: '100%', border: 0, background: 'white' }}
    />
  );
}

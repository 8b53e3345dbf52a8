export interface PageViewProps {
  url: string;
  /** A page is there; again for each page that is opened from it. */
  onLoad: () => void;
  /** It can't be shown. */
  onError: () => void;
  /** Phones: the person went on to this address. */
  onNavigate: (url: string) => void;
}

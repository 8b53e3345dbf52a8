import { isWebAddress } from '../rules/links';
import type { Facts, Uri, Verbs } from '../types';

const BLANK_PICTURE = Uint8Array.from(
  atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='),
  (letter) => letter.charCodeAt(0),
);

interface Around {
  facts: Facts;
  openLink(url: string): void;
  keepPicture(picture: Blob): Uri;
  shown(uri: Uri): string;
  /** Sign-in pages of outside services come back through it. */
  backendOrigin(): string;
}

export function simulateVerbs({ facts, openLink, keepPicture, shown, backendOrigin }: Around): Verbs {
  let page: Window | null = null;

  addEventListener('message', ({ source, origin, data }: MessageEvent) => {
    if (!page || source !== page || origin !== backendOrigin()) return;
    if (typeof data?.norimLink === 'string') openLink(data.norimLink);
  });

  return {
    haptic: () => {},
    copy: async (text) => {
      await navigator.clipboard?.writeText(text).catch(() => {});
      return true;
    },
    share: async () => 'shared',
    openPage: async (url, look) => {
      if (!isWebAddress(url)) throw new Error('Only web pages can be opened');
      // Anybody may have linked it, and it could lead this tab to a copy of the app. Only a calendar's has to answer.
      page = window.open(url, '_blank', look?.newTask ? '' : 'noopener,noreferrer');
    },
    closePage: () => {
      if (facts.os === 'ios') page?.close();
      page = null;
    },
    play: (sound, { loop, volume }) => {
      // Tests' pages make no sound.
      if (typeof AudioContext === 'undefined') return { stop: () => {} };
      // In a page, the app's own sounds are addresses.
      const audio = new Audio(typeof sound === 'object' ? shown(sound.uri) : String(sound));
      Object.assign(audio, { loop, volume });
      // Stopped while it was still loading, it says so.
      audio.play().catch(() => {});
      return { stop: () => audio.pause() };
    },
    snapshot: async (view) => {
      const element: unknown = view.current;
      if (!(element instanceof HTMLElement)) throw new Error('Nothing to take a picture of');
      if (typeof CanvasRenderingContext2D === 'undefined')
        return keepPicture(new Blob([BLANK_PICTURE], { type: 'image/png' }));
      const { default: draw } = await import('html2canvas');
      const canvas = await draw(element, {
        useCORS: true,
        // As sharp as a phone's.
        scale: 3,
        backgroundColor: null,
        // It would draw them over the cards.
        onclone: (_, copy) => {
          for (const part of [copy, ...copy.querySelectorAll<HTMLElement>('*')]) part.style.boxShadow = 'none';
        },
      });
      const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
      if (!picture) throw new Error('The picture came out empty');
      return keepPicture(picture);
    },
  };
}

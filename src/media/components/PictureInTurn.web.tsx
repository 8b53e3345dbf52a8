import type { Image } from 'expo-image';
import { useEffect, useRef, useState } from 'react';
import { backendUrl } from '@/configuration';
import { PlatformImage, type PlatformImageProps } from '@/kit/components/PlatformImage';

/** As far as browsers look ahead, so that they are there when somebody scrolls on. Safari knows the second name only of late. */
const NEARBY: IntersectionObserverInit & { scrollMargin: string } = { rootMargin: '1250px', scrollMargin: '1250px' };

/**
 * A browser has six connections to a host, for all its tabs. Behind six large photos all that the page asks for and saves would
 * wait until the first has come: on slow lines that takes minutes.
 */
const MOST_AT_ONCE = 2;

/** Pictures that load beside each other. */
class Line {
  constructor(private readonly mostAtOnce: number) {}

  private loading = 0;
  /** What begins to load each of those in sight, the first to come first. */
  readonly waiting = new Set<() => void>();

  goOn(): void {
    for (const begin of this.waiting) {
      if (this.loading >= this.mostAtOnce) return;
      this.waiting.delete(begin);
      this.loading += 1;
      begin();
    }
  }

  end(): void {
    this.loading -= 1;
    this.goOn();
  }
}

const own = new Line(MOST_AT_ONCE);
/** Other hosts have connections of their own. Behind two that never answer all others would wait without end. */
const foreign = new Line(Number.POSITIVE_INFINITY);

interface PictureInTurnProps extends PlatformImageProps {
  source: { uri?: string | null };
}

/** A stored photo, which may be as large as its owner likes. */
export function PictureInTurn({ source: { uri }, onLoad, onError, ...rest }: PictureInTurnProps) {
  const picture = useRef<Image>(null);
  const [begun, setBegun] = useState<string>();
  const end = useRef(() => {});
  useEffect(() => {
    const place = picture.current?.getAnimatableRef() as unknown as Element | null;
    if (!uri || !place) return;
    const line = /^https?:/.test(uri) && !uri.startsWith(`${backendUrl()}/`) ? foreign : own;
    let isLoading = false;
    const begin = () => {
      isLoading = true;
      inSight.disconnect();
      setBegun(uri);
    };
    const inSight = new IntersectionObserver((changes) => {
      if (changes.at(-1)?.isIntersecting) line.waiting.add(begin);
      else line.waiting.delete(begin);
      line.goOn();
    }, NEARBY);
    end.current = () => {
      if (!isLoading) return;
      isLoading = false;
      line.end();
    };
    inSight.observe(place);
    return () => {
      inSight.disconnect();
      line.waiting.delete(begin);
      // Browsers go on loading what has left the page.
      if (isLoading) place.querySelector('img')?.removeAttribute('src');
      end.current();
    };
  }, [uri]);
  return (
    <PlatformImage
      {...rest}
      ref={picture}
      source={{ uri: begun === uri ? uri : null }}
      loading="eager"
      onLoad={(event) => {
        end.current();
        onLoad?.(event);
      }}
      onError={() => {
        end.current();
        onError?.();
      }}
    />
  );
}

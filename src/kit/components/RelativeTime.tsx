import moment from 'moment';
import { useSyncExternalStore } from 'react';
import type { StyleProp, TextStyle } from 'react-native';
import { channel } from '@/data/channel';
import { MINUTE } from '@/dates/rules/days';
import { NorimText } from './NorimText';
import { type, useTheme } from './theme';

const minutes = channel();
let timer: ReturnType<typeof setInterval> | undefined;

/** One clock for all times on the screen. */
function subscribe(listener: () => void) {
  const stop = minutes.on(listener);
  timer ??= setInterval(minutes.tell, MINUTE);
  return () => {
    stop();
    if (minutes.hasListeners()) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/** "5 minutes ago", which goes on by itself. Another person's clock may be ahead: then it is now. */
export function RelativeTime({ of, style }: { of: number; style?: StyleProp<TextStyle> }) {
  const { inkSoft } = useTheme();
  const read = () => moment(Math.min(of, Date.now())).fromNow();
  const text = useSyncExternalStore(subscribe, read, read);
  return <NorimText text={text} props={{ numberOfLines: 1 }} style={[type('note'), { color: inkSoft }, style]} />;
}

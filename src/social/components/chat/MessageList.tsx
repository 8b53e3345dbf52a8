import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated';
import { momentInWords } from '@/dates/models/inWords';
import { localDay } from '@/dates/rules/days';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimText } from '@/kit/components/NorimText';
import { RowsFromEnd } from '@/kit/components/readingList/RowsFromEnd';
import type { PlaceInRows } from '@/kit/components/readingList/rowsFromEndProps';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { floatingShadow, font, onFill, type, useTheme } from '@/kit/components/theme';
import { useGlobal } from '@/store/GlobalContext';
import { useSettings } from '@/store/settings';
import { labelled } from '@/translations/labelled';
import { Ntrans } from '@/translations/Ntrans';
import type { Message } from '../../models/conversation';
import type { Talk } from '../../models/messageTalk';
import { ANONYMOUS } from '../../records';
import { type TalkRow, talkRows } from '../../rules/talkRows';
import { Bubble, TalkPicture } from './Bubble';

interface MessageListProps {
  talk: Talk;
  /** One's own stand at the right. */
  hasSides: boolean;
  mayDelete: (message: Message) => boolean;
  onDelete: (message: Message) => void;
  onSendAgain: (message: Message) => void;
  loadEarlier: () => void;
  /** Stands where the conversation begins. */
  beginning?: ReactNode;
}

type Row = TalkRow<Message>;

const t = Ntrans.getAll();
const NEAR_END = 60;
const NEAR_START = 400;
/** The list has found its place after a page. */
const SETTLED_MS = 150;
/** Its rows, too. */
const STILL_MS = 1000;

const idOfRow = ({ message }: Row) => message.id;

export function MessageList(props: MessageListProps) {
  const { talk, hasSides, mayDelete, onDelete, onSendAgain, loadEarlier, beginning } = props;
  const me = useGlobal(({ currentUser }) => currentUser.id);
  const rows = useMemo(() => talkRows(talk.messages, localDay), [talk.messages]);
  const { list, missed, isFar, isFollowed, newId, toEnd, onMove } = useEnd(talk, me, loadEarlier);
  const { people } = talk;

  const renderItem = useCallback(
    ({ message, beginsDay, ...group }: Row) => (
      <View role="listitem">
        {beginsDay && <DayHeading of={message.sentAt} />}
        <Bubble
          {...group}
          message={message}
          name={nameIn(people, message.userId)}
          picture={people[message.userId]?.profilePic}
          isOwn={hasSides && message.userId === me}
          isNew={message.id === newId}
          onDelete={mayDelete(message) ? onDelete : undefined}
          onSendAgain={onSendAgain}
        />
      </View>
    ),
    [people, me, newId, hasSides, mayDelete, onDelete, onSendAgain],
  );

  return (
    <View style={{ flex: 1 }}>
      {/* What comes is told; older messages, which come as one scrolls, are not. */}
      <View
        role="log"
        aria-label={Ntrans.getT(t.messages)}
        aria-live={isFollowed ? 'polite' : 'off'}
        style={{ flex: 1 }}
      >
        <RowsFromEnd
          ref={list}
          items={rows}
          keyOf={idOfRow}
          renderItem={renderItem}
          onMove={onMove}
          header={
            <View style={{ paddingTop: 16 }}>
              {beginning}
              {talk.canLoadMore && <LoadMore isLoading={talk.isLoading} onPress={loadEarlier} />}
            </View>
          }
          footer={talk.typing.length ? <Typing talk={talk} /> : <View style={{ height: 10 }} />}
        />
      </View>
      {(missed > 0 || isFar) && <ToEnd count={missed} onPress={toEnd} />}
    </View>
  );
}

/** Keeps to the newest message, unless somebody reads further up. */
function useEnd({ messages, isLoading, hasFailed }: Talk, me: string, loadEarlier: () => void) {
  const list = useRef<{ toEnd(): void }>(null);
  const place = useRef({ isAtEnd: true, isAtStart: false });
  const newest = useRef(messages[0]?.id);
  const [missed, setMissed] = useState(0);
  const [isFar, setFar] = useState(false);
  const [isAtEnd, setAtEnd] = useState(true);
  const [isFollowed, setFollowed] = useState(false);
  const [newId, setNewId] = useState('');

  const toEnd = useCallback(() => {
    setMissed(0);
    list.current?.toEnd();
  }, []);

  useEffect(() => {
    const [last] = messages;
    if (!last || last.id === newest.current) return;
    const known = messages.findIndex(({ id }) => id === newest.current);
    newest.current = last.id;
    // The last one was deleted.
    if (known < 0) return;
    // One's own may be signed as incognito.
    if (last.userId === me || last.state === 'sending') toEnd();
    else if (!place.current.isAtEnd) setMissed((count) => count + known);
    setNewId(last.id);
  }, [messages, me, toEnd]);

  const onMove = ({ above, below, height }: PlaceInRows) => {
    const isNowAtEnd = below < NEAR_END;
    place.current = { isAtEnd: isNowAtEnd, isAtStart: above < NEAR_START };
    if (isNowAtEnd) setMissed(0);
    setAtEnd(isNowAtEnd);
    setFar(below > 2 * height);
    if (above < NEAR_START) loadEarlier();
  };

  useEffect(() => {
    if (isLoading || !isAtEnd) return;
    const timer = setTimeout(() => setFollowed(true), STILL_MS);
    return () => {
      clearTimeout(timer);
      setFollowed(false);
    };
  }, [isLoading, isAtEnd]);

  // Who scrolls on while a page comes may stand at the top again without having moved.
  useEffect(() => {
    if (isLoading || hasFailed) return;
    const timer = setTimeout(() => place.current.isAtStart && loadEarlier(), SETTLED_MS);
    return () => clearTimeout(timer);
  }, [isLoading, hasFailed, loadEarlier]);
  return { list, missed, isFar, isFollowed, newId, toEnd, onMove };
}

function DayHeading({ of }: { of: number }) {
  const { inkSoft } = useTheme();
  useSettings();
  return (
    <NorimText
      text={momentInWords(of, { isDayOnly: true })}
      props={{ role: 'heading' }}
      style={[type('note'), { color: inkSoft, textAlign: 'center', paddingTop: 16 }]}
    />
  );
}

function LoadMore({ isLoading, onPress }: { isLoading: boolean; onPress: () => void }) {
  const { iconSoft, inkSoft } = useTheme();
  return (
    <TouchableButton
      onPress={onPress}
      aria-busy={isLoading}
      hitSlop={6}
      style={[styles.loadMore, { borderColor: iconSoft }]}
    >
      <NorimText text={Ntrans.getT(t.load_more)} style={[type('body'), { color: inkSoft }]} />
      {isLoading && <ActivityIndicator size="small" color={inkSoft} />}
    </TouchableButton>
  );
}

const nameIn = (people: Talk['people'], uid: string) =>
  Ntrans.getT(uid === ANONYMOUS ? t.incognito : people[uid]?.name || t.unknown_user);

/** Who is about to say something, if anybody is. */
export function Typing({ talk }: { talk: Talk }) {
  const { darkInk, whiteSoft } = useTheme();
  const [typist] = talk.typing;
  if (!typist) return null;
  return (
    <Animated.View
      entering={FadeIn.duration(200)}
      exiting={FadeOut.duration(200)}
      accessibilityLiveRegion="polite"
      style={styles.typing}
    >
      <TalkPicture name={nameIn(talk.people, typist)} url={talk.people[typist]?.profilePic} />
      <View style={[styles.typingPill, { backgroundColor: whiteSoft }]}>
        <NorimText text={Ntrans.getT(t.typing)} style={[type('note'), { color: darkInk }]} />
      </View>
    </Animated.View>
  );
}

/** Back from further up, with the number of messages that came meanwhile. */
function ToEnd({ count, onPress }: { count: number; onPress: () => void }) {
  const { accent } = useTheme();
  return (
    <Animated.View entering={FadeIn.duration(200)} exiting={FadeOut.duration(200)} style={styles.missed}>
      <TouchableButton
        accessibilityLabel={count ? labelled(t.new_messages, count) : Ntrans.getT(t.to_newest_message)}
        onPress={onPress}
        activeOpacity={0.9}
        style={[styles.missedPill, floatingShadow, { backgroundColor: accent }]}
      >
        {count > 0 && <NorimText text={`${count}`} style={[font('bold'), onFill, { fontSize: 14 }]} />}
        <FeatherIcon name="arrow-down" size={18} color="white" />
      </TouchableButton>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  loadMore: {
    minHeight: 32,
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: 8,
    paddingHorizontal: 16,
    borderRadius: 16,
    borderWidth: 1,
  },
  typing: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingTop: 12,
    paddingBottom: 4,
    paddingHorizontal: 14,
  },
  typingPill: { width: 80, height: 30, borderRadius: 15, alignItems: 'center', justifyContent: 'center' },
  missed: { position: 'absolute', bottom: 8, left: 0, right: 0, alignItems: 'center', pointerEvents: 'box-none' },
  missedPill: {
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 18,
    borderRadius: 22,
  },
});

import { useRef, useState } from 'react';
import { ScrollView, useWindowDimensions, View } from 'react-native';
import Animated, { FadeOut, LinearTransition, ReduceMotion, SlideInLeft, SlideInRight } from 'react-native-reanimated';
import { habitDesk } from '@/habits/models/habitDesk';
import { scrolledInRow } from '@/kit/components/leftToRight';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, onFill, type, useTheme } from '@/kit/components/theme';
import { withHaptic } from '@/kit/models/onMakeHapticImpact';
import { fill } from '@/translations/fill';
import { Ntrans } from '@/translations/Ntrans';
import { wordsOnEasierHabit } from '../../models/proposing';
import { easierHabit, type Proposal } from '../../rules/proposals';

const EDGE = 18;
const GAP = 12;
/** So much of the next one looks in. */
const PEEK = 26;
/** Of tasks: the button below them stays within reach. */
const MOST_TITLES = 6;
/** On tablets. */
const WIDEST = 480;

const t = Ntrans.getAll();

interface ProposalCardsProps {
  proposals: readonly Proposal[];
  /** The id of the one that is being carried out. */
  busy: string | null;
  onAccept: (proposal: Proposal) => void;
}

/** What the assistant would change, side by side. */
export function ProposalCards({ proposals, busy, onAccept }: ProposalCardsProps) {
  const { accent, iconSoft } = useTheme();
  const { width: window } = useWindowDimensions();
  const [shown, setShown] = useState(0);
  const list = useRef<ScrollView>(null);
  const isSingle = proposals.length === 1;
  const width = Math.min(WIDEST, window - 2 * EDGE - (isSingle ? 0 : PEEK));
  if (!proposals.length) return null;
  const current = Math.min(shown, proposals.length - 1);
  return (
    <View style={{ gap: 16 }}>
      <ScrollView
        ref={list}
        horizontal
        scrollEnabled={!isSingle}
        showsHorizontalScrollIndicator={false}
        snapToInterval={width + GAP}
        decelerationRate="fast"
        scrollEventThrottle={32}
        onScroll={({ nativeEvent }) => setShown(Math.round(scrolledInRow(nativeEvent) / (width + GAP)))}
        style={{ marginHorizontal: -EDGE }}
        // Room for the cards' shadows.
        contentContainerStyle={{ gap: GAP, paddingHorizontal: EDGE, paddingVertical: 10 }}
      >
        {proposals.map((proposal, index) => (
          <Animated.View
            key={proposal.id}
            entering={(index % 2 ? SlideInLeft : SlideInRight).duration(320).reduceMotion(ReduceMotion.System)}
            exiting={FadeOut.duration(200)}
            layout={LinearTransition.duration(320).reduceMotion(ReduceMotion.System)}
            style={{ width }}
          >
            <ProposalCard
              proposal={proposal}
              isBusy={busy === proposal.id}
              isOff={busy !== null}
              onAccept={() => onAccept(proposal)}
            />
          </Animated.View>
        ))}
      </ScrollView>
      {!isSingle && (
        <View
          aria-hidden
          style={{ flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8, marginTop: -6 }}
        >
          {proposals.map(({ id }, index) => (
            <View
              key={id}
              style={{
                width: 10,
                height: 10,
                borderRadius: 5,
                backgroundColor: index === current ? accent : iconSoft,
                opacity: index === current ? 1 : 0.6,
              }}
            />
          ))}
        </View>
      )}
    </View>
  );
}

interface ProposalCardProps {
  proposal: Proposal;
  isBusy: boolean;
  isOff: boolean;
  onAccept: () => void;
}

function ProposalCard({ proposal, isBusy, isOff, onAccept }: ProposalCardProps) {
  const { surface, cardShadow } = useTheme();
  const { question, lead, titles, caption } = wordsOf(proposal);
  // "+ 1" would take as much room as the title.
  const shown = titles.length > MOST_TITLES + 1 ? titles.slice(0, MOST_TITLES) : titles;
  return (
    <View style={[{ flex: 1, padding: 20, gap: 12, borderRadius: 12, backgroundColor: surface }, cardShadow]}>
      <NorimText text={question.trim()} style={[type('body'), { fontSize: 15, lineHeight: 22, textAlign: 'center' }]} />
      <View style={{ flexGrow: 1, gap: 10 }} aria-live="polite">
        {isBusy ? (
          <NorimText text={Ntrans.getT(t.processing)} style={type('strong')} />
        ) : (
          <>
            {lead && <NorimText text={lead} style={type('strong')} />}
            {shown.map(([id, title]) => (
              <NorimText key={id} text={title} props={{ numberOfLines: 3 }} style={type('strong')} />
            ))}
            {titles.length > MOST_TITLES && (
              <NorimText text={`+ ${titles.length - MOST_TITLES}`} style={type('strong')} />
            )}
          </>
        )}
      </View>
      <Action text={caption} isOff={isOff} isMain onPress={onAccept} />
      {proposal.about === 'habit' && (
        <Action
          text={Ntrans.getT(t.let_me_edit)}
          isOff={isOff}
          onPress={() => habitDesk.open({ show: 'editor', habit: proposal.habit })}
        />
      )}
    </View>
  );
}

interface Words {
  question: string;
  lead?: string;
  titles: [id: string, title: string][];
  caption: string;
}

function wordsOf(proposal: Proposal): Words {
  if (proposal.about === 'habit') {
    const { habit, isInOtherWords } = proposal;
    return {
      question: Ntrans.getT(isInOtherWords ? t.routine_not_doing_good2 : t.routine_not_doing_good),
      titles: [[habit.id, habit.title ?? '']],
      caption: wordsOnEasierHabit(easierHabit(habit, Date.now())),
    };
  }
  const { tasks, about } = proposal;
  const titles = tasks.map(({ id, title, text }): [string, string] => [id, title || text || '']);
  const goAhead = Ntrans.getT(t.proposal_go_ahead);
  switch (about) {
    case 'late':
      return { question: Ntrans.getT(t.tasks_overdue_push_off), titles, caption: Ntrans.getT(t.proposal_push_off) };
    case 'freeTime': {
      const question = Ntrans.getT(t.based_on_available_time_lets_pick_up_some_tasks);
      return {
        question,
        lead: fill(Ntrans.getCounted('proposal_free_time', tasks.length), tasks.length),
        titles,
        caption: goAhead,
      };
    }
    case 'tonight': {
      const question = Ntrans.getT(t.not_enough_time_left_today);
      return {
        question,
        lead: fill(Ntrans.getCounted('proposal_tomorrow', tasks.length), tasks.length),
        titles,
        caption: goAhead,
      };
    }
  }
}

interface ActionProps {
  text: string;
  isOff: boolean;
  isMain?: boolean;
  onPress: () => void;
}

function Action({ text, isOff, isMain = false, onPress }: ActionProps) {
  const { accent, accentTint, accentText } = useTheme();
  return (
    <TouchableButton
      disabled={isOff}
      accessibilityLabel={text}
      onPress={withHaptic(onPress)}
      style={{
        minHeight: 48,
        justifyContent: 'center',
        paddingHorizontal: 24,
        paddingVertical: 10,
        borderRadius: 26,
        backgroundColor: isMain ? accent : accentTint,
        opacity: isOff ? 0.5 : 1,
      }}
    >
      <NorimText
        text={text}
        props={{ numberOfLines: 3 }}
        style={[
          font('bold'),
          { fontSize: 14, lineHeight: 20, textAlign: 'center' },
          isMain ? onFill : { color: accentText },
        ]}
      />
    </TouchableButton>
  );
}

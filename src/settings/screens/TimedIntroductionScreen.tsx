import { useEffect, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';
import Animated, {
  BounceInDown,
  ReduceMotion,
  SlideInDown,
  useReducedMotion,
  ZoomInDown,
} from 'react-native-reanimated';
import { FeatherIcon, type IconName } from '@/kit/components/FeatherIcon';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { pageTitle } from '@/kit/components/pageTitle';
import { type, useTheme } from '@/kit/components/theme';
import { go, type ScreenProps } from '@/navigation/go';
import { Ntrans } from '@/translations/Ntrans';
import { Daybreak } from '@/users/components/Daybreak';
import { TextLink } from '@/users/components/TextLink';
import { WavingHand } from '@/users/components/WavingHand';

const t = Ntrans.getAll();

interface Idea {
  icon: IconName;
  text: string;
  color: string;
  /** From the one before. */
  afterMs: number;
}

const IDEAS: readonly Idea[] = [
  { icon: 'calendar', text: t.new_intro_2, color: '#627C22', afterMs: 1000 },
  { icon: 'check-circle', text: t.new_intro_3_5, color: '#2A7B9E', afterMs: 1600 },
  { icon: 'align-right', text: t.new_intro_3, color: '#C94577', afterMs: 2200 },
  { icon: 'coffee', text: t.new_intro_4, color: '#9A5F95', afterMs: 2600 },
];
/** From the last idea until somebody may go on. */
const END_MS = 2000;

/** Ideas come one after the other, then the ways in. Skip leads on at any time. No screen leads here by itself. */
export function TimedIntroductionScreen({ navigation }: ScreenProps) {
  const isStill = useReducedMotion();
  const [step, setStep] = useState(isStill ? IDEAS.length + 1 : 0);
  const list = useRef<ScrollView>(null);
  const { ink } = useTheme();
  const isOver = step > IDEAS.length;

  useEffect(() => {
    if (isOver) return;
    // Whoever has gone on leaves no timer behind.
    const timer = setTimeout(() => setStep(step + 1), IDEAS[step]?.afterMs ?? END_MS);
    return () => clearTimeout(timer);
  }, [step, isOver]);

  return (
    <Daybreak>
      {/* Beside the list, which moves on by itself: else its title would run under this. */}
      <View style={{ flexDirection: 'row', justifyContent: 'flex-end', paddingHorizontal: 10 }}>
        <TextLink text={Ntrans.getT(t.skip)} onPress={() => go(navigation, 'entry')} />
      </View>
      <ScrollView
        ref={list}
        onContentSizeChange={() => list.current?.scrollToEnd({ animated: !isStill })}
        contentContainerStyle={{
          width: '100%',
          maxWidth: 480,
          alignSelf: 'center',
          padding: 24,
          paddingTop: 12,
          gap: 14,
          // What comes in from below makes the page no longer meanwhile.
          overflow: 'hidden',
        }}
      >
        <NorimText
          text={Ntrans.getT(t.welcome_to_norim_new)}
          props={pageTitle}
          style={[type('screen'), { color: ink, textAlign: 'center' }]}
        />
        <View style={{ alignItems: 'center', paddingVertical: 4 }}>
          <WavingHand size={96} />
        </View>
        {IDEAS.slice(0, step).map((idea, index) => (
          <IdeaCard key={idea.text} {...idea} isReversed={index === 2} />
        ))}
        {step >= IDEAS.length && (
          <Animated.View entering={BounceInDown.reduceMotion(ReduceMotion.System)} style={{ gap: 4 }}>
            <NorimOfficialButton
              text={Ntrans.getT(t.get_started)}
              disabled={!isOver}
              onPress={() => go(navigation, 'signUp')}
              minWidth="100%"
            />
            <NorimOfficialButton
              text={Ntrans.getT(t.login)}
              disabled={!isOver}
              onPress={() => go(navigation, 'login')}
              top={10}
              minWidth="100%"
            />
          </Animated.View>
        )}
      </ScrollView>
    </Daybreak>
  );
}

function IdeaCard({ icon, text, color, isReversed }: Idea & { isReversed: boolean }) {
  const entrance = isReversed ? ZoomInDown : SlideInDown;
  return (
    <Animated.View
      entering={entrance.duration(700).reduceMotion(ReduceMotion.System)}
      style={{
        padding: 18,
        borderRadius: 16,
        flexDirection: isReversed ? 'row-reverse' : 'row',
        alignItems: 'center',
        gap: 16,
        backgroundColor: color,
      }}
    >
      <FeatherIcon name={icon} size={36} color="white" />
      <NorimText text={Ntrans.getT(text)} style={[type('strong'), { flex: 1, color: 'white' }]} />
    </Animated.View>
  );
}

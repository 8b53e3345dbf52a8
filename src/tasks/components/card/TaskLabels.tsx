import { StyleSheet } from 'react-native';
import { labelText } from '@/forms/rules/labels';
import { PlainText, PlainView } from '@/kit/components/plain';
import { font } from '@/kit/components/theme';
import { luminance, sixDigits } from '@/kit/rules/colors';
import { palette } from '@/kit/rules/palette';
import { readable } from '@/kit/rules/readable';
import { truncateString } from '@/kit/rules/truncateString';
import type { LabelRecord } from '../../records';
import type { CardLook } from '../../rules/cardLook';
import { labelLetters } from '../../rules/taskMarks';

const MOST = 5;

/** These are too small for white words on a bright ground, which need a shade to be read. */
function paintOf(color: string): { ground: string; words: string } {
  const isBright = luminance(sixDigits(color)) > 0.23;
  return isBright
    ? { ground: color, words: palette.darkInk }
    : { ground: readable(color, '#ffffff', 4.5), words: 'white' };
}

/** Along the card's upper edge. Short cards have room for the colours only. */
export function TaskLabels({ labels, look }: { labels: readonly LabelRecord[]; look: CardLook['labels'] }) {
  const letters = labelLetters(labels.length);
  const isBar = look === 'bars';
  return (
    <PlainView style={[styles.labels, { height: isBar ? 5 : 14 }]}>
      {labels.slice(0, MOST).map((label) => {
        const { ground, words } = paintOf(label.color || palette.disabled);
        return (
          <PlainView key={label.id} style={[{ backgroundColor: ground }, isBar ? styles.bar : styles.label]}>
            {!isBar && (
              <PlainText maxFontSizeMultiplier={1} style={[font('bold'), styles.words, { color: words }]}>
                {truncateString(labelText(label), letters)}
              </PlainText>
            )}
          </PlainView>
        );
      })}
    </PlainView>
  );
}

const styles = StyleSheet.create({
  labels: { marginTop: 3, flexDirection: 'row', gap: 4, overflow: 'hidden' },
  label: { borderRadius: 7, paddingHorizontal: 7, justifyContent: 'center' },
  bar: { borderRadius: 7, width: 40 },
  words: { fontSize: 10, lineHeight: 14 },
});

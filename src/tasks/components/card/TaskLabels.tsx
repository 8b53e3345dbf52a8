import { StyleSheet } from 'react-native';
import { labelText } from '@/forms/rules/labels';
import { PlainText, PlainView } from '@/kit/components/plain';
import { font, labelOn } from '@/kit/components/theme';
import { palette } from '@/kit/rules/palette';
import { truncateString } from '@/kit/rules/truncateString';
import type { LabelRecord } from '../../records';
import type { CardLook } from '../../rules/cardLook';
import { labelLetters } from '../../rules/taskMarks';

const MOST = 5;

/** Along the card's upper edge. Short cards have room for the colours only. */
export function TaskLabels({ labels, look }: { labels: readonly LabelRecord[]; look: CardLook['labels'] }) {
  const letters = labelLetters(labels.length);
  const isBar = look === 'bars';
  return (
    <PlainView style={[styles.labels, { height: isBar ? 5 : 14 }]}>
      {labels.slice(0, MOST).map((label) => {
        const color = label.color || palette.disabled;
        return (
          <PlainView
            key={label.id}
            aria-label={labelText(label)}
            role="img"
            style={[{ backgroundColor: color }, isBar ? styles.bar : styles.label]}
          >
            {!isBar && (
              <PlainText maxFontSizeMultiplier={1} style={[font('bold'), styles.words, labelOn(color)]}>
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
  words: { fontSize: 9, lineHeight: 14 },
});

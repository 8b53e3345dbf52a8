import { useRef, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import type { GoalRecord } from '@/folders/records';
import { FormButton } from '@/forms/components/FormButton';
import { FormLabel, FormSection } from '@/forms/components/formRows';
import { LabelManager } from '@/forms/components/labels/LabelManager';
import { labelText } from '@/forms/rules/labels';
import { InParts } from '@/kit/components/InParts';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, labelOn, type, useTheme } from '@/kit/components/theme';
import { truncateString } from '@/kit/rules/truncateString';
import { fill } from '@/translations/fill';
import { Ntrans } from '@/translations/Ntrans';
import { labelsOnCard } from '../../../rules/taskMarks';
import type { RowProps } from '../editorProps';

/** Of a name that stands beside a hundred others. */
const LONGEST = 60;

export function LabelsRow({ draft, change, isReadOnly, folder }: RowProps & { folder: GoalRecord | null }) {
  const [isOpen, setOpen] = useState(false);
  const isReady = useRef(false);
  const { height } = useWindowDimensions();
  const { accent, inkSoft } = useTheme();
  const t = Ntrans.getAll();
  const open = () => {
    isReady.current = false;
    setOpen(true);
  };
  const close = () => setOpen(false);
  const labels = labelsOnCard(draft, folder?.labelsArray);
  return (
    <>
      <FormSection>
        <FormLabel text={Ntrans.getT(t.labels)} />
        {!isReadOnly && (
          <FormButton iconName="tag" color={draft.cover ?? undefined} text={Ntrans.getT(t.add)} onPress={open} />
        )}
      </FormSection>
      {labels.length > 0 && (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 6, paddingBottom: 14 }}>
          <InParts items={labels}>
            {(label) => (
              <TouchableButton
                key={label.id}
                disabled={isReadOnly}
                hitSlop={6}
                onPress={open}
                onLongPress={() => change({ labelsArray: draft.labelsArray.filter(({ id }) => id !== label.id) })}
                style={{
                  minWidth: 40,
                  minHeight: 28,
                  paddingHorizontal: 12,
                  borderRadius: 14,
                  alignItems: 'center',
                  justifyContent: 'center',
                  backgroundColor: label.color || accent,
                }}
              >
                <NorimText
                  text={truncateString(labelText(label), LONGEST)}
                  style={[font('medium'), { fontSize: 12, lineHeight: 16 }, labelOn(label.color || accent)]}
                />
              </TouchableButton>
            )}
          </InParts>
        </View>
      )}
      <Sheet
        size="wide"
        hasOwnScroll
        visible={isOpen}
        title={fill(t.labels_in_board, truncateString(folder?.title, 15))}
        saveTitle={Ntrans.getT(t.done)}
        onSave={close}
        onHide={close}
      >
        <View style={{ height: height * 0.6, flexShrink: 1 }}>
          <LabelManager
            height="100%"
            goalId={folder?.id}
            showSelectAndDeselectAllButtons
            placeholder={Ntrans.getT(t.add_label)}
            _chosenLabels={draft.labelsArray}
            setOnInit={() => {
              isReady.current = true;
            }}
            // While it fills itself it reports, too.
            onChange={(labelsArray) => isReady.current && change({ labelsArray })}
            extraHeader={() =>
              folder?.labelsArray?.length ? (
                <NorimText
                  text={Ntrans.getT(t.tap_label_to_select)}
                  style={[type('body'), { color: inkSoft, textAlign: 'center' }]}
                />
              ) : null
            }
          />
        </View>
      </Sheet>
    </>
  );
}

import { useMemo, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { DAY, localDay, localMoment } from '@/dates/rules/days';
import { FormButton } from '@/forms/components/FormButton';
import { FormInput } from '@/forms/components/FormInput';
import { FormLabel, FormSection, FormSeparator, formStyles } from '@/forms/components/formRows';
import { NorimButtonsToggler } from '@/forms/components/NorimButtonsToggler';
import { NorimDatePicker } from '@/forms/components/NorimDatePicker';
import { NorimRearrangeableList } from '@/forms/components/NorimRearrangeableList';
import { TextSheet } from '@/forms/components/TextSheet';
import { useDraft } from '@/forms/components/useDraft';
import { useFault } from '@/forms/components/useFault';
import type { PickedDate } from '@/forms/rules/pickedDate';
import { pickedMoment } from '@/forms/rules/pickedDate';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import { showInAppAlert, showInAppNotification } from '@/kit/models/showBanner';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { Ntrans } from '@/translations/Ntrans';
import { FolderBackgroundSheet } from '../../components/FolderBackgroundSheet';
import { LinkSharing } from '../../components/LinkSharing';
import type { Sheets } from '../../components/useSheets';
import { useUntilTouched } from '../../components/useUntilTouched';
import { GoalModel } from '../../models/GoalModel';
import { GOAL_CONTENT_TYPE, type GoalContentType } from '../../records';
import { deadlineDay, deadlineOn } from '../../rules/deadline';
import { tileOrder } from '../../rules/tileOrder';
import type { FolderPageProps } from './folderPage';
import { SaveGoalAsTemplate } from './SaveGoalAsTemplate';

const t = Ntrans.getAll();

export type EditSheet = 'edit' | 'background' | 'order' | 'description';

interface EditGoalProps extends FolderPageProps {
  sheets: Sheets<EditSheet>;
}

const TITLES: Record<GoalContentType, string> = {
  [GOAL_CONTENT_TYPE.MILESTONES]: t.milestones,
  [GOAL_CONTENT_TYPE.VISION_BOARD]: t.vision_board,
  [GOAL_CONTENT_TYPE.ROUTINES]: t.routines,
  [GOAL_CONTENT_TYPE.TASKS]: t.tasks,
  [GOAL_CONTENT_TYPE.NOTES]: t.notes,
};

/** What the owner of a goal can change about it. Title and privacy wait for Save, the other rows don't. */
export function EditGoal({ page, sheets }: EditGoalProps) {
  const { folder, save } = page;
  const { goalContentsOrder } = folder;
  const order = useMemo(
    () => tileOrder({ goalContentsOrder }).map((id) => ({ id, title: Ntrans.getT(TITLES[id]) })),
    [goalContentsOrder],
  );
  const [described] = useDraft(sheets.open === 'description', folder);
  const [arranged] = useDraft(sheets.open === 'order', folder);
  const back = (sheet: EditSheet) => () => sheets.open === sheet && sheets.show('edit');

  const saveOrder = (rows: { id: GoalContentType; title: string; index: number }[]) =>
    showGlobalConfirm({
      message: Ntrans.getT(t.proceed_with_changes),
      async onOk() {
        const goalContentsOrder = rows.map(({ id, title, index }) => ({ id, title, index }));
        sheets.hide('order');
        const fields = { goalContentsOrder };
        if (await save(fields, GoalModel.saveFolder(arranged, fields)))
          void showInAppNotification(Ntrans.getT(t.saved));
      },
    });
  const saveDescription = (description: string) =>
    showGlobalConfirm({
      message: Ntrans.getT(t.proceed_with_changes),
      async onOk() {
        sheets.show('edit');
        if (await save({ description }, GoalModel.saveFolder(described, { description })))
          void showInAppNotification(Ntrans.getT(t.success), Ntrans.getT(t.changed_were_saved));
      },
    });

  return (
    <>
      <Form page={page} sheets={sheets} />
      <FolderBackgroundSheet
        folder={folder}
        {...sheets.of('background')}
        save={(fixedGoalBackground) =>
          save({ fixedGoalBackground }, GoalModel.saveFolder(folder, { fixedGoalBackground }))
        }
      />
      <NorimRearrangeableList
        isVisible={sheets.open === 'order'}
        title={Ntrans.getT(t.edit_board_contents)}
        items={order}
        onOk={saveOrder}
        onCancel={back('order')}
      />
      <TextSheet
        visible={sheets.open === 'description'}
        title={Ntrans.getT(t.edit_board_desc)}
        currentText={folder.description}
        multiline
        okTitle={Ntrans.getT(t.save)}
        faultOf={(text) => (text.trim() ? null : Ntrans.getT(t.pls_enter_board_desc))}
        onCancel={back('description')}
        onConfirm={saveDescription}
      />
    </>
  );
}

function Form({ page, sheets }: EditGoalProps) {
  const { inkSoft } = useTheme();
  const { folder, save } = page;
  const [title, setTitle] = useUntilTouched(folder.title ?? '');
  const [isPublic, setPublic] = useUntilTouched(folder.access_level === 'PUBLIC');
  const [picking, setPicking] = useState<'start' | 'deadline' | null>(null);

  const asStored = () => {
    setTitle(folder.title ?? '');
    setPublic(folder.access_level === 'PUBLIC');
  };
  /** What was given up mustn't be saved with something else later. */
  const giveUp = () => {
    // It also goes to make room for one of its own sheets.
    if (sheets.open !== 'edit') return;
    asStored();
    sheets.hide('edit');
  };
  // One line, as lists show it.
  const cleaned = title.trim().replace(/\r?\n/, '');
  const fault = useFault(sheets.open !== 'edit' || cleaned ? null : Ntrans.getT(t.goal_title_is_required));
  const submit = async () => {
    if (fault.stops()) return;
    sheets.hide('edit');
    const isDemo = folder.access_level === 'DEMO' && !isPublic;
    const fields = {
      title: cleaned,
      access_level: isDemo ? ('DEMO' as const) : isPublic ? ('PUBLIC' as const) : ('PRIVATE' as const),
    };
    if (await save(fields, GoalModel.saveTitleAndPrivacy(folder, fields)))
      void showInAppNotification(Ntrans.getT(t.success), Ntrans.getT(t.changed_were_saved));
    else asStored();
  };
  const saveDate = async (which: 'start' | 'deadline', picked: PickedDate) => {
    const date = pickedMoment(picked, folder.dateCreated).valueOf();
    const start = { dateCreated: date, lastUpdated: Date.now() };
    const deadline = localDay(date);
    const isSaved = await (which === 'start'
      ? save(start, GoalModel.saveFolder(folder, start))
      : save(
          { deadLineDate: deadlineOn(deadline), hasDeadLine: true },
          GoalModel.onExtendGoalDeadline(folder, deadline),
        ));
    if (isSaved) void showInAppAlert(Ntrans.getT(t.changed_were_saved));
  };

  return (
    <Sheet
      size="tall"
      visible={sheets.open === 'edit'}
      onHide={giveUp}
      title={Ntrans.getT(t.edit_board)}
      saveTitle={Ntrans.getT(t.save)}
      onSave={submit}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={{ width: '100%' }}
        contentContainerStyle={{ paddingHorizontal: 24, paddingBottom: 40 }}
      >
        <FormInput
          ref={fault.field}
          error={fault.error}
          value={title}
          onChangeText={setTitle}
          label={Ntrans.getT(t.title)}
          placeholderText={Ntrans.getT(t.type_a_title)}
        />
        <FormSeparator />
        <FormSection>
          <FormLabel text={Ntrans.getT(t.privacy)} />
          {folder.isFromTemplate ? (
            <NorimText
              text={Ntrans.getT(t.cannot_change_privacy_fro_goal_plans)}
              style={[type('note'), { flex: 1, color: inkSoft, textAlign: 'right' }]}
            />
          ) : (
            <View style={formStyles.rightEndStyle}>
              <NorimButtonsToggler
                firstButtonTitle={Ntrans.getT(t.public)}
                secondButtonTitle={Ntrans.getT(t.PRIVATE)}
                firstBtnSelected={isPublic}
                onFirstBtnPress={() => setPublic(true)}
                onSecondBtnPress={() => setPublic(false)}
              />
            </View>
          )}
        </FormSection>
        <FormSeparator />
        <LinkSharing folder={folder} save={save} />
        {folder.isSharedByLink && <FormSeparator />}
        <FormSection>
          <FormLabel text={Ntrans.getT(t.start_date)} />
          <NorimDatePicker
            showButton
            buttonStyle={formStyles.rightEndStyle}
            value={folder.dateCreated}
            isVisible={picking === 'start'}
            onToggle={(isOpen) => setPicking(isOpen ? 'start' : null)}
            onDateChanged={(picked) => void saveDate('start', picked)}
          />
        </FormSection>
        <FormSeparator />
        <FormSection>
          <FormLabel text={Ntrans.getT(t.deadline)} />
          {folder.hasDeadLine ? null : (
            <FormButton text={Ntrans.getT(t.choose)} isPlaceholder onPress={() => setPicking('deadline')} />
          )}
          <NorimDatePicker
            showButton={!!folder.hasDeadLine}
            buttonStyle={formStyles.rightEndStyle}
            value={folder.hasDeadLine ? localMoment(deadlineDay(folder.deadLineDate ?? 0)) : undefined}
            minDate={Date.now() + DAY}
            isVisible={picking === 'deadline'}
            onToggle={(isOpen) => setPicking(isOpen ? 'deadline' : null)}
            onDateChanged={(picked) => void saveDate('deadline', picked)}
          />
        </FormSection>
        <FormSeparator />
        <Row label={t.change_bg} text={t.choose} icon="image" onPress={() => sheets.show('background')} />
        <Row label={t.edit_board_contents} text={t.edit} onPress={() => sheets.show('order')} />
        <Row label={t.board_desc} text={t.edit} onPress={() => sheets.show('description')} />
        <SaveGoalAsTemplate folder={folder} />
      </ScrollView>
    </Sheet>
  );
}

function Row({ label, text, icon, onPress }: { label: string; text: string; icon?: 'image'; onPress: () => void }) {
  return (
    <>
      <FormSection>
        <FormLabel text={Ntrans.getT(label)} />
        <FormButton text={Ntrans.getT(text)} iconName={icon} onPress={onPress} />
      </FormSection>
      <FormSeparator />
    </>
  );
}

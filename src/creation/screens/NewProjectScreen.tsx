import { useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { GradientSwatchPicker } from '@/forms/components/colors/GradientSwatchPicker';
import { NorimTextField } from '@/forms/components/NorimTextField';
import { useFault } from '@/forms/components/useFault';
import { WizardHeader } from '@/forms/components/WizardHeader';
import { dismissKeyboard } from '@/kit/components/dismissKeyboard';
import { LoadingView } from '@/kit/components/loadingViews';
import { Settled } from '@/kit/components/modals/Settled';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { PlatformImage } from '@/kit/components/PlatformImage';
import { pageTitle } from '@/kit/components/pageTitle';
import { type, useTheme } from '@/kit/components/theme';
import { useBrowserBack } from '@/kit/components/useBrowserBack';
import { showInAppAlert } from '@/kit/models/showBanner';
import { themeGradients } from '@/kit/rules/palette';
import { PhotoPicker, type PhotoPickerHandle } from '@/media/components/photoPicker/PhotoPicker';
import { picturesOf } from '@/media/rules/picks';
import type { ScreenProps } from '@/navigation/go';
import { KanbanModel } from '@/projects/models/KanbanModel';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import { useNewFolderOpener } from '../components/useNewFolderOpener';
import { WizardFrame } from '../components/WizardFrame';

/** A project with colours and a picture from the web. Its words are English in every language. */
export function NewProjectScreen({ navigation }: ScreenProps) {
  const openFolder = useNewFolderOpener(navigation);
  const { accent, surface, cardShadow } = useTheme();
  const picker = useRef<PhotoPickerHandle>(null);
  const [title, setTitle] = useState('');
  const t = Ntrans.getAll();
  const fault = useFault(title.trim() ? null : Ntrans.getT(t.enter_board_title));
  const [bgColors, setColors] = useState<string[]>();
  const [picture, setPicture] = useState<string | null>(null);
  const [isOpen, setOpen] = useState(false);
  const [isBusy, setBusy] = useState(false);

  useBrowserBack(() => isBusy);

  const create = async () => {
    if (isBusy || fault.stops()) return;
    setBusy(true);
    dismissKeyboard();
    const project = await KanbanModel.createNewKanbanBoard({ title, background: picture, bgColors }).catch((error) => {
      report(error, 'making a project');
      return null;
    });
    if (project) return openFolder(project);
    setBusy(false);
    void showInAppAlert(Ntrans.getT(t.error_occurred_try_again));
  };
  const savePicture = async () => {
    if (isBusy || !picker.current) return;
    setBusy(true);
    try {
      const [first] = picturesOf(await picker.current.downloadAllLocalAssets());
      setPicture(first?.url ?? null);
      setOpen(false);
    } catch (error) {
      report(error, "storing a project's picture");
      void showInAppAlert(Ntrans.getT(t.error_occurred_try_again));
    }
    setBusy(false);
  };

  const panel = [{ padding: 18, borderRadius: 15, backgroundColor: surface }, cardShadow];
  return (
    <WizardFrame isBusy={isBusy && !isOpen}>
      <View {...pageTitle} aria-label={Ntrans.getT(t.new_folder)} />
      <WizardHeader progressPercentage={1} onOk={create} onCancel={() => navigation.goBack()} />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ width: '100%', maxWidth: 560, alignSelf: 'center', padding: 18, gap: 14 }}
      >
        <View style={panel}>
          <NorimTextField
            onRef={fault.field}
            error={fault.error}
            value={title}
            onChangeText={setTitle}
            placeholder={`${Ntrans.getT(t.board_title)}...`}
            autoFocus
          />
        </View>
        <NorimText
          text={Ntrans.getT(t.background_color)}
          props={{ role: 'heading' }}
          style={[type('title'), { marginTop: 10 }]}
        />
        <View style={panel}>
          <GradientSwatchPicker isHorizontal providedBgs={themeGradients} setSelectedBackground={setColors} />
        </View>
        <NorimText
          text={Ntrans.getT(t.background_image)}
          props={{ role: 'heading' }}
          style={[type('title'), { marginTop: 10 }]}
        />
        <View style={[panel, { alignItems: 'center', gap: 14 }]}>
          {picture && (
            <PlatformImage
              source={{ uri: picture }}
              style={{ width: 60, height: 60, borderRadius: 30, borderWidth: 2, borderColor: accent }}
            />
          )}
          <NorimOfficialButton
            text={Ntrans.getT(picture ? t.change_photo : t.select_photo)}
            onPress={() => setOpen(true)}
            top={0}
            height={40}
            padding={0}
          />
        </View>
      </ScrollView>
      <Sheet
        size="tall"
        visible={isOpen}
        title={Ntrans.getT(t.background_image)}
        onHide={() => setOpen(false)}
        saveTitle={Ntrans.getT(t.save)}
        onSave={isBusy ? undefined : () => void savePicture()}
      >
        {isBusy && <LoadingView />}
        <Settled>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            style={{ width: '100%' }}
            contentContainerStyle={{ paddingTop: 16 }}
          >
            <PhotoPicker ref={picker} justSearch setSelectedBackground={() => {}} />
          </ScrollView>
        </Settled>
      </Sheet>
    </WizardFrame>
  );
}

import { useRef, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { AnalyticsModel } from '@/data/models/AnalyticsModel';
import { IconButton } from '@/kit/components/IconButton';
import { LoadingView } from '@/kit/components/loadingViews';
import { Menu, type MenuHandle } from '@/kit/components/modals/Menu';
import { Sheet } from '@/kit/components/modals/Sheet';
import { showInAppNotification } from '@/kit/models/showBanner';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { useMediaUpload } from '@/media/components/useMediaUpload';
import { Ntrans } from '@/translations/Ntrans';
import type { GoalRecord } from '../records';
import { BackgroundChoice } from './BackgroundChoice';

interface FolderBackgroundSheetProps {
  folder: GoalRecord;
  visible: boolean;
  onHide: () => void;
  /** Stores it; null takes the picture away. */
  save: (fixedGoalBackground: string | null) => Promise<boolean>;
}

/** Chooses the picture behind a folder. */
export function FolderBackgroundSheet({ folder, visible, onHide, save }: FolderBackgroundSheetProps) {
  const { height } = useWindowDimensions();
  const [chosen, setChosen] = useState(folder.fixedGoalBackground ?? null);
  const [own, setOwn] = useState<string[]>([]);
  const menu = useRef<MenuHandle>(null);
  const t = Ntrans.getAll();
  const { isUploading, pick } = useMediaUpload(({ url }) => {
    setOwn((now) => [url, ...now]);
    setChosen(url);
  });

  const store = async (url: string | null) => {
    if (!(await save(url))) return;
    void showInAppNotification(Ntrans.getT(t.success), Ntrans.getT(t.changed_were_saved));
    AnalyticsModel.logEvent('CHANGED_BOARD_BACKGROUND');
    onHide();
  };
  return (
    <>
      <Sheet
        visible={visible}
        onHide={onHide}
        title={Ntrans.getT(t.background_image)}
        hasOwnScroll
        paddingBottom={0}
        onSave={
          chosen
            ? () => showGlobalConfirm({ message: Ntrans.getT(t.proceed_with_changes), onOk: () => void store(chosen) })
            : undefined
        }
      >
        <View style={{ height: height * 0.6, flexShrink: 1 }}>
          {isUploading && <LoadingView />}
          <View style={{ alignItems: 'flex-end' }}>
            <IconButton icon="more-horizontal" label={Ntrans.getT(t.more)} onPress={() => menu.current?.show()} />
          </View>
          <BackgroundChoice chosen={chosen} onChoose={setChosen} own={own} />
        </View>
      </Sheet>
      <Menu
        ref={menu}
        options={[Ntrans.getT(t.upload_from_device), Ntrans.getT(t.remove_board_bg)]}
        onPress={(index) => void (index ? store(null) : pick('photo'))}
      />
    </>
  );
}

import { useRef, useState } from 'react';
import { FlatList, View } from 'react-native';
import { NorimTextField } from '@/forms/components/NorimTextField';
import { BottomHalfModal } from '@/kit/components/modals/BottomHalfModal';
import { ContainerModal } from '@/kit/components/modals/ContainerModal';
import { CustomizableBottomHalfModal } from '@/kit/components/modals/CustomizableBottomHalfModal';
import { CuteBottomModalForSmallModals } from '@/kit/components/modals/CuteBottomModalForSmallModals';
import { GlobalAlertModal } from '@/kit/components/modals/GlobalAlertModal';
import { NorimBottomHalfSheet, type NorimBottomHalfSheetHandle } from '@/kit/components/modals/NorimBottomHalfSheet';
import { NorimOpacityButton } from '@/kit/components/NorimOpacityButton';
import { NorimText } from '@/kit/components/NorimText';
import { type } from '@/kit/components/theme';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import type { ScreenNavigation } from '@/navigation/go';
import { Ntrans } from '@/translations/Ntrans';
import { UserModel } from '@/users/models/UserModel';
import { GalleryRow, GallerySection } from './GallerySection';

type Open = 'sheet' | 'tall' | 'container' | 'cute' | 'custom' | 'creation' | 'right' | 'dialog';

const BODIES = ['Short', 'Long', 'Field', 'List'] as const;
type Body = (typeof BODIES)[number];

const TASKS = Array.from({ length: 40 }, (_, index) => `Task ${index + 1}`);

function BodyView({ body, onAsk }: { body: Body; onAsk: () => void }) {
  const [words, setWords] = useState('');
  if (body === 'Field') {
    return <NorimTextField autoFocus label="Name" placeholder="Name" value={words} onChangeText={setWords} />;
  }
  if (body === 'List') {
    return <FlatList data={TASKS} renderItem={({ item }) => <Row text={item} />} style={{ width: '100%' }} />;
  }
  return (
    <View style={{ width: '100%' }}>
      {(body === 'Long' ? TASKS : TASKS.slice(0, 1)).map((task) => (
        <Row key={task} text={task} />
      ))}
      <NorimOpacityButton text="Ask above this sheet" onPress={onAsk} />
    </View>
  );
}

function Row({ text }: { text: string }) {
  return (
    <View style={{ minHeight: 52, justifyContent: 'center' }}>
      <NorimText text={text} style={type('item')} />
    </View>
  );
}

/** The gallery has no other screens. */
const NOWHERE = { navigate: () => {} } as unknown as ScreenNavigation;

/** All that lies over the screens, to open and to close in every way. */
export function SheetsGallery() {
  const [open, setOpen] = useState<Open>();
  const [body, setBody] = useState<Body>('Short');
  const menu = useRef<NorimBottomHalfSheetHandle>(null);
  const remove = Ntrans.getT(Ntrans.getAll().delete);
  const [proof, setProof] = useState('Prove my address');
  const close = () => setOpen(undefined);
  const button = (name: Open, text: string) => <NorimOpacityButton text={text} onPress={() => setOpen(name)} />;
  const content = (
    <BodyView body={body} onAsk={() => showGlobalConfirm({ message: 'Discard the changes?', onOk: close })} />
  );
  const shared = { onHide: close, hasOwnScroll: body === 'List', children: content };

  return (
    <>
      <GallerySection title="Sheets and dialogs">
        <GalleryRow>
          <NorimText text="With" />
          {BODIES.map((each) => (
            <NorimOpacityButton
              key={each}
              text={each}
              opacity={each === body ? 0.5 : 0.1}
              onPress={() => setBody(each)}
            />
          ))}
        </GalleryRow>
        <GalleryRow>
          {button('sheet', 'Sheet')}
          {button('tall', 'Tall sheet')}
          {button('container', 'Container')}
          {button('cute', 'Small sheet')}
          {button('custom', 'Own size')}
          {button('creation', 'Creation')}
          {button('right', 'From the right')}
          {button('dialog', 'Dialog')}
          <NorimOpacityButton text="Menu" onPress={() => menu.current?.show()} />
          <NorimOpacityButton
            text="Question"
            onPress={() => showGlobalConfirm({ message: 'Proceed to delete?', okTitle: remove })}
          />
          <NorimOpacityButton
            text={proof}
            onPress={async () => setProof((await UserModel.proveAddress(NOWHERE)) ? 'Proven' : 'Not proven')}
          />
          <NorimOpacityButton
            text="Two questions"
            onPress={() =>
              showGlobalConfirm({
                message: 'Leave this folder?',
                onOk: () => showGlobalConfirm({ message: 'Delete your tasks too?', okTitle: remove }),
              })
            }
          />
        </GalleryRow>
      </GallerySection>

      <BottomHalfModal
        {...shared}
        visible={open === 'sheet'}
        title="Select a folder to save to"
        description="Everybody in the folder sees what you save."
        onOk={close}
        onCancel={close}
      />
      <BottomHalfModal
        {...shared}
        tallScreen
        showTopSaveButton
        visible={open === 'tall'}
        title="Where everybody finds it again"
        onSave={close}
      />
      <ContainerModal
        isVisible={open === 'container'}
        title="Arrange"
        onHide={close}
        rightButtonAction={close}
        hasOwnScroll={body === 'List'}
        contentStyle={{ paddingHorizontal: 20 }}
      >
        {content}
      </ContainerModal>
      <CuteBottomModalForSmallModals
        {...shared}
        visible={open === 'cute'}
        title="Rename"
        showTopSaveButton
        onSave={close}
      />
      <CustomizableBottomHalfModal
        visible={open === 'custom'}
        title="How long?"
        height={260}
        onHide={close}
        onOk={close}
        onCancel={close}
      />
      <BottomHalfModal
        {...shared}
        useItemCreationStyle
        tallScreen
        visible={open === 'creation'}
        newStyleHeaderTitle="Task"
        onMore={() => menu.current?.show()}
        onSave={close}
      />
      <BottomHalfModal {...shared} slideFromRight visible={open === 'right'} title="Menu" />
      <GlobalAlertModal
        show={open === 'dialog'}
        title="Welcome back"
        content="Four starters, five mains, two desserts. Keep the fish soup."
        onCancel={close}
        onConfirm={close}
      />
      <NorimBottomHalfSheet ref={menu} title="Task" options={['Edit', false, 'Move to another folder', 'Delete']} />
    </>
  );
}

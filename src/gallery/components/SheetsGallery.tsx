import { useRef, useState } from 'react';
import { FlatList, View } from 'react-native';
import { NorimTextField } from '@/forms/components/NorimTextField';
import { Dialog } from '@/kit/components/modals/Dialog';
import { Menu, type MenuHandle } from '@/kit/components/modals/Menu';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimOpacityButton } from '@/kit/components/NorimOpacityButton';
import { NorimText } from '@/kit/components/NorimText';
import { type } from '@/kit/components/theme';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import type { ScreenNavigation } from '@/navigation/go';
import { Ntrans } from '@/translations/Ntrans';
import { UserModel } from '@/users/models/UserModel';
import { GalleryRow, GallerySection } from './GallerySection';

type Open = 'sheet' | 'small' | 'wide' | 'tall' | 'dialog';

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
  const menu = useRef<MenuHandle>(null);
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
          <NorimOpacityButton text="Menu" onPress={() => menu.current?.show()} />
          {button('sheet', 'Sheet')}
          {button('small', 'Small sheet')}
          {button('wide', 'Wide sheet')}
          {button('tall', 'Tall sheet')}
          {button('dialog', 'Dialog')}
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

      <Sheet
        {...shared}
        visible={open === 'sheet'}
        title="Select a folder to save to"
        description="Everybody in the folder sees what you save."
        onOk={close}
        onCancel={close}
      />
      <Sheet {...shared} size="small" visible={open === 'small'} title="Rename" onSave={close} />
      <Sheet {...shared} size="wide" visible={open === 'wide'} title="Where everybody finds it again" onSave={close} />
      <Sheet {...shared} size="tall" visible={open === 'tall'} title="Arrange" onSave={close} />
      <Dialog
        visible={open === 'dialog'}
        title="Welcome back"
        text="Four starters, five mains, two desserts. Keep the fish soup."
        onHide={close}
        onOk={close}
      />
      <Menu ref={menu} title="Task" options={['Edit', false, 'Move to another folder', 'Delete']} />
    </>
  );
}

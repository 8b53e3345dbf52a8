import { useEffect, useRef, useState } from 'react';
import { ScrollView, useWindowDimensions, View } from 'react-native';
import { NorimTextField } from '@/forms/components/NorimTextField';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimText } from '@/kit/components/NorimText';
import { PlatformImage } from '@/kit/components/PlatformImage';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { type, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';
import { findStickers } from '../../models/stickers';
import { partsOf } from './Bar';

interface StickerPickerProps {
  isVisible: boolean;
  onHide: () => void;
  onChoose: (address: string) => void;
}

const TILE = 100;
const COLUMNS = 3;

export function StickerPicker({ isVisible, onHide, onChoose }: StickerPickerProps) {
  const t = Ntrans.getAll();
  const { height } = useWindowDimensions();
  const { inkSoft, accentTint } = useTheme();
  const [words, setWords] = useState('');
  const [stickers, setStickers] = useState<readonly string[] | null>(null);
  const latest = useRef(0);
  const title = partsOf(t.board_tools).at(-1);

  const asked = useRef('');
  const search = async (wanted: string) => {
    asked.current = wanted;
    const mine = ++latest.current;
    const found = await findStickers(wanted);
    if (found && mine === latest.current) setStickers(found);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when it is first looked at
  useEffect(() => {
    if (isVisible && !stickers) void search('');
  }, [isVisible]);

  return (
    <Sheet visible={isVisible} title={title} onHide={onHide} hasOwnScroll>
      <View style={{ height: height / 2, alignSelf: 'center', alignItems: 'center' }}>
        <NorimTextField
          value={words}
          onChangeText={setWords}
          onSubmitEditing={() => words.trim() && void search(words)}
          onBlur={() => words.trim() && words !== asked.current && void search(words)}
          placeholder={Ntrans.getT(t.search_dot_dot_dot)}
          returnKeyType="search"
          thinBorder
        />
        <ScrollView
          style={{ flex: 1, marginTop: 12 }}
          contentContainerStyle={{ width: COLUMNS * (TILE + 2), flexDirection: 'row', flexWrap: 'wrap' }}
        >
          {stickers?.length === 0 && (
            <NorimText
              text={Ntrans.getT(t.nothing_found)}
              style={[type('body'), { width: '100%', textAlign: 'center', color: inkSoft }]}
            />
          )}
          {stickers?.map((address, index) => (
            <TouchableButton
              key={address}
              accessibilityLabel={`${title} ${index + 1}`}
              onPress={() => onChoose(address)}
              hoverStyle={{ backgroundColor: accentTint }}
              style={{ width: TILE, height: TILE, margin: 1, padding: 6, borderRadius: 12 }}
            >
              <PlatformImage
                source={{ uri: address }}
                resizeMode="contain"
                style={{ width: TILE - 12, height: TILE - 12 }}
              />
            </TouchableButton>
          ))}
        </ScrollView>
        <NorimText text="Provided by Giphy" style={[type('note'), { color: inkSoft, marginTop: 8 }]} />
      </View>
    </Sheet>
  );
}

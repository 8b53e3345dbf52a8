import { memo, useCallback, useEffect, useState } from 'react';
import { FlatList, useWindowDimensions, View } from 'react-native';
import { AdminModel } from '@/data/models/AdminModel';
import { LoadingCard } from '@/kit/components/loadingViews';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { useTheme } from '@/kit/components/theme';
import { convertHexToRgbA } from '@/kit/rules/colors';
import { Ntrans } from '@/translations/Ntrans';
import { DEFAULT_ROUTINE_ICONS, iconChoices, iconName, NO_ICON } from '../../rules/routineIcons';
import { RadioGroup } from '../RadioGroup';
import { RoutineIcon } from './RoutineIcon';

interface RoutineIconListProps {
  onSelectIcon?: (icon: string) => void;
  /** One row, in place of a grid. */
  isHorizontal?: boolean;
  iconSize?: number;
  /** The first colour is used; an incomplete pair gives way to the theme's. */
  gradients?: readonly string[];
  /** Highlighted at first. */
  chosenIcon?: string | null;
}

export function RoutineIconList({
  onSelectIcon,
  isHorizontal = true,
  iconSize = 20,
  gradients = [],
  chosenIcon,
}: RoutineIconListProps) {
  const { accentGradient, accent } = useTheme();
  const isWide = useWindowDimensions().width >= 600;
  const [icons, setIcons] = useState<string[]>();
  const [chosen, setChosen] = useState(chosenIcon || NO_ICON);
  useEffect(() => {
    const show = (found: readonly string[]) => setIcons(iconChoices(found.length ? found : DEFAULT_ROUTINE_ICONS));
    AdminModel.getRoutineIcons().then(show, () => show([]));
  }, []);

  const select = useCallback(
    (icon: string) => {
      setChosen(icon);
      onSelectIcon?.(icon);
    },
    [onSelectIcon],
  );
  if (!icons)
    return (
      <View style={{ width: '100%', height: 200 }}>
        <LoadingCard />
      </View>
    );

  const color = (gradients.length > 1 && gradients[0]) || accentGradient[0] || accent;
  const columns = isWide ? 8 : 4;
  return (
    <RadioGroup style={isHorizontal ? undefined : { flex: 1, width: '100%' }}>
      <FlatList
        key={columns}
        data={icons}
        extraData={chosen}
        keyExtractor={(icon) => icon}
        initialNumToRender={isHorizontal ? 20 : 10 * columns}
        horizontal={isHorizontal}
        numColumns={isHorizontal ? 1 : columns}
        showsHorizontalScrollIndicator={false}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        style={isHorizontal ? { flexGrow: 0 } : { flex: 1, width: '100%' }}
        contentContainerStyle={isHorizontal ? { gap: 10, padding: 4 } : { gap: 14, paddingTop: 4, paddingBottom: 100 }}
        columnWrapperStyle={isHorizontal ? undefined : { justifyContent: 'center', gap: isWide ? 14 : 28 }}
        renderItem={({ item }) => (
          <IconCell icon={item} size={iconSize} color={color} isChosen={item === chosen} onSelect={select} />
        )}
      />
    </RadioGroup>
  );
}

interface IconCellProps {
  icon: string;
  size: number;
  color: string;
  isChosen: boolean;
  onSelect: (icon: string) => void;
}

const IconCell = memo(function IconCell({ icon, size, color, isChosen, onSelect }: IconCellProps) {
  const { line, accentTint } = useTheme();
  const soft = convertHexToRgbA(color, 0.8);
  const side = size + 14;
  return (
    <TouchableButton
      role="radio"
      aria-checked={isChosen}
      accessibilityLabel={iconName(icon, Ntrans.getT(Ntrans.getAll().habit_icon_names))}
      onPress={() => onSelect(icon)}
      hitSlop={Math.max(0, (44 - side) / 2)}
      hoverStyle={isChosen ? undefined : { backgroundColor: accentTint }}
      style={{
        width: side,
        height: side,
        alignItems: 'center',
        justifyContent: 'center',
        borderWidth: 1,
        borderColor: isChosen ? color : line,
        borderRadius: 15,
        backgroundColor: isChosen ? soft : undefined,
      }}
    >
      <RoutineIcon icon={icon} size={size * 0.8} color={isChosen ? 'white' : soft} />
    </TouchableButton>
  );
});

import Svg, { Circle, G, Path, Rect } from 'react-native-svg';
import { useTheme } from '@/kit/components/theme';

/** The small pictures on the cards of new folders, all 138 wide. */
const size = { width: 138, height: 100, viewBox: '0 0 138 100', 'aria-hidden': true } as const;

export function FolderDrawing() {
  return (
    <Svg {...size}>
      <Circle cx={69} cy={47} r={40} fill="#FFE6C2" />
      <Circle cx={69} cy={47} r={21} fill="#FFC04A" />
      <Path
        d="M20 42a6 6 0 0 1 6-6h24a6 6 0 0 1 5 3l3 4h54a6 6 0 0 1 6 6v24H20z"
        fill="#93C7E8"
        transform="translate(0 4)"
      />
      <Path d="M14 58a5 5 0 0 1 5-6h100a5 5 0 0 1 5 6l-5 32a7 7 0 0 1-7 6H26a7 7 0 0 1-7-6z" fill="#C7E1F5" />
      <Path d="M14 58a5 5 0 0 1 5-6h100a5 5 0 0 1 5 6l-.4 3H14.5z" fill="#DDEEFA" />
    </Svg>
  );
}

const COLUMNS = [
  { color: '#4AB6D9', cards: [24, 44, 64] },
  { color: '#E5A433', cards: [24] },
  { color: '#93B535', cards: [24, 44] },
];

export function ProjectDrawing() {
  const { isDark } = useTheme();
  return (
    <Svg {...size}>
      {COLUMNS.map(({ color, cards }, column) => (
        <G key={color} transform={`translate(${4 + column * 45} 6)`}>
          <Rect width={40} height={88} rx={6} fill={color} opacity={isDark ? 0.22 : 0.16} />
          <Rect x={6} y={7} width={21} height={8} rx={4} fill={color} />
          {cards.map((y, at) => (
            <G key={y}>
              <Rect x={5} y={y} width={30} height={16} rx={3.5} fill="#fff" stroke={color} strokeOpacity={0.4} />
              <Rect x={10} y={y + 6} width={at % 2 ? 14 : 19} height={4} rx={2} fill="#A7A9B4" />
            </G>
          ))}
        </G>
      ))}
      <Rect x={54} y={51} width={30} height={17} rx={3.5} fill="none" stroke="#E5A433" strokeDasharray="3 3" />
      <G transform="translate(64 53) rotate(-8)">
        <Rect width={32} height={18} rx={4} fill="#fff" stroke="#E5A433" />
        <Rect x={7} y={7} width={18} height={4} rx={2} fill="#8B8E9B" />
      </G>
    </Svg>
  );
}

export function GoalDrawing() {
  return (
    <Svg {...size}>
      <Rect x={2} y={4} width={134} height={92} rx={10} fill="#DDEEF7" />
      <Circle cx={34} cy={30} r={17} fill="#FFE0B0" opacity={0.7} />
      <Circle cx={34} cy={30} r={10} fill="#FFC04A" />
      <Path d="M24 96 84 26l50 58v2a10 10 0 0 1-10 10z" fill="#7FAECB" />
      <Path d="M84 26 70 42.500l8 5 7-6 8 7 6-5z" fill="#fff" />
      <Path d="M2 80c30-16 58-10 78-3s40 6 56-3v12a10 10 0 0 1-10 10H12A10 10 0 0 1 2 86z" fill="#8FC49B" />
      <Path
        d="M20 88c14-12 34-2 44-14s-6-14 6-22 12-6 13-16"
        fill="none"
        stroke="#fff"
        strokeWidth={2.5}
        strokeDasharray="1 5.5"
        strokeLinecap="round"
      />
      <Path d="M84 27V11" stroke="#5B3B2C" strokeWidth={2.2} strokeLinecap="round" />
      <Path d="M85 11c6-3 9 3 16 0v9c-7 3-10-3-16 0z" fill="#EA5B4C" />
    </Svg>
  );
}

const DOTS = Array.from({ length: 55 }, (_, at) => [12 + (at % 11) * 11.5, 15 + Math.floor(at / 11) * 17.5] as const);

export function WhiteboardDrawing() {
  return (
    <Svg {...size}>
      <Rect x={1} y={2} width={136} height={96} rx={10} fill="#F3F8FC" />
      {DOTS.map(([x, y]) => (
        <Circle key={`${x} ${y}`} cx={x} cy={y} r={0.9} fill="#A9CDE6" />
      ))}
      <Rect x={14} y={18} width={36} height={36} rx={5} fill="#FFB800" />
      <Path d="M20 29h19M20 37h13" stroke="#5A4208" strokeWidth={3.5} strokeLinecap="round" />
      <Path
        d="M56 37c8-6 17-7 27-3m-7-6 8 6-9 4"
        fill="none"
        stroke="#1F2333"
        strokeWidth={2.2}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <Circle cx={106} cy={36} r={17} fill="#3FA9F8" />
      <Path
        d="M38 78c7-9 11-8 14-2s7 4 11-2 8-3 11 1 8 4 12-1 8-2 11-1"
        fill="none"
        stroke="#F26D6D"
        strokeWidth={3.4}
        strokeLinecap="round"
      />
    </Svg>
  );
}

/** A project in small, in its own colours. */
export function ColumnsDrawing({ colors }: { colors: readonly string[] }) {
  const { isDark } = useTheme();
  return (
    <Svg width={82} height={60} viewBox="0 0 82 60" aria-hidden>
      {colors.slice(0, 3).map((color, column) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two columns may have one colour
        <G key={column} transform={`translate(${column * 28} 0)`}>
          <Rect width={26} height={60} rx={4} fill={color} opacity={isDark ? 0.26 : 0.18} />
          <Rect x={4} y={5} width={17} height={5} rx={2.5} fill={color} />
          {[15, 28, 41].slice(0, column === 1 ? 2 : 3).map((y) => (
            <Rect key={y} x={4} y={y} width={18} height={10} rx={2.5} fill="#fff" stroke={color} strokeOpacity={0.4} />
          ))}
        </G>
      ))}
    </Svg>
  );
}

import { type ReactNode, useId } from 'react';
import Svg, { Circle, ClipPath, G, Path, Rect } from 'react-native-svg';
import { GAP_OFFSET, GAP_PATH, PICTURE } from '../../rules/puzzle';

const { width, height, pieceWidth } = PICTURE;

/** The one picture from which both the gap and the piece are cut. */
const scene = (
  <G>
    <Rect width={width} height={height} fill="#E6F2FA" />
    <Rect y={60} width={width} height={50} fill="#FCF1E4" />
    <Circle cx={92} cy={58} r={34} fill="#FFE0B0" />
    <Circle cx={92} cy={58} r={20} fill="#FFC04A" />
    <Path d="M30 30q8-10 18 0q10-6 14 4h-38q0-6 6-4z M222 26q10-12 22 0q12-8 18 5h-48q2-8 8-5z" fill="#ffffff" />
    <Path d="M0 104Q60 60 130 92T300 70V150H0z" fill="#B7D9EF" />
    <Path d="M0 122Q90 86 180 112T300 96V150H0z" fill="#93C7E8" />
    <Path d="M0 138Q110 108 200 132T300 124V150H0z" fill="#53A5DB" />
    <Path d="M186 112l9-24 9 24z M204 116l7-20 7 20z" fill="#2F5A5F" />
    <Path d="M176 74l10-5 8 7 12-4" stroke="#2F5A5F" strokeWidth={2} fill="none" />
  </G>
);

function Picture({ viewBox, children }: { viewBox: string; children: ReactNode }) {
  return (
    <Svg width="100%" height="100%" viewBox={viewBox} preserveAspectRatio="none">
      {children}
    </Svg>
  );
}

export function PictureWithGap() {
  return (
    <Picture viewBox={`0 0 ${width} ${height}`}>
      {scene}
      <Path d={GAP_PATH} fill="#092F4A" fillOpacity={0.55} stroke="#ffffff" strokeWidth={1.5} />
    </Picture>
  );
}

/** As wide as the piece; at the gap's offset it completes the picture. */
export function PuzzlePiece() {
  const clip = useId();
  return (
    <Picture viewBox={`${GAP_OFFSET} 0 ${pieceWidth} ${height}`}>
      <ClipPath id={clip}>
        <Path d={GAP_PATH} />
      </ClipPath>
      <G clipPath={`url(#${clip})`}>{scene}</G>
      <Path d={GAP_PATH} fill="none" stroke="#ffffff" strokeWidth={2} />
    </Picture>
  );
}

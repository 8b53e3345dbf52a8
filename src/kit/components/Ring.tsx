import { Ntrans } from '@/translations/Ntrans';
import { Turning } from './motion';
import { useTheme } from './theme';

interface RingProps {
  size?: number;
  thickness?: number;
}

/** Turns while something is on its way. */
export function Ring({ size = 40, thickness = 4 }: RingProps) {
  const { accent, sunk } = useTheme();
  return (
    <Turning
      role="progressbar"
      aria-label={Ntrans.getT(Ntrans.getAll().loading)}
      style={[
        { width: size, height: size, borderRadius: size / 2, borderWidth: thickness },
        { borderColor: sunk, borderTopColor: accent },
      ]}
    />
  );
}

import { useRef, useState } from 'react';
import { AnalyticsModel } from '@/data/models/AnalyticsModel';
import { BackgroundChoice } from '@/folders/components/BackgroundChoice';
import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import { keepSettings } from '@/store/keptSettings';
import { useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import { Choice } from '../Choice';

const t = Ntrans.getAll();
const MODES = [t.simple, t.immersive, t.wallpaper];
const [SIMPLE, IMMERSIVE, WALLPAPER] = [0, 1, 2];

/** What stands behind all screens: nothing, warm colours, or a picture. */
export function ExperienceChoice() {
  const { inkSoft } = useTheme();
  const { wallpaper, isImmersive } = useSettings();
  const [mode, setMode] = useState(wallpaper ? WALLPAPER : isImmersive ? IMMERSIVE : SIMPLE);
  // Pictures take a while to come, and people go on choosing.
  const latest = useRef(mode);

  const choose = (next: number) => {
    latest.current = next;
    setMode(next);
    // A wallpaper follows with its picture.
    if (next === WALLPAPER) return;
    void keepSettings({ wallpaper: null, isImmersive: next === IMMERSIVE });
    if (next === IMMERSIVE) AnalyticsModel.logEvent('SWITCHED_TO_IMMERSIVE_MODE');
  };
  const choosePicture = (url: string) => {
    if (!url || latest.current !== WALLPAPER) return;
    void keepSettings({ isImmersive: false, wallpaper: url });
    AnalyticsModel.logEvent('SWITCHED_TO_APP_WALLPAPER_MODE');
  };
  return (
    <>
      <Choice options={MODES} chosen={mode} onChoose={choose} />
      {mode === IMMERSIVE && (
        <NorimText
          text={Ntrans.getT(t.immersive_layout_puts_a_warm)}
          style={[type('body'), { color: inkSoft, marginTop: 12 }]}
        />
      )}
      {mode === WALLPAPER && (
        <BackgroundChoice isWallpaper beginsWithFirst={!wallpaper} chosen={wallpaper} onChoose={choosePicture} />
      )}
    </>
  );
}

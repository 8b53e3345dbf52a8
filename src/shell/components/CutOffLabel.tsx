import { useSyncExternalStore } from 'react';
import { View, type ViewStyle } from 'react-native';
import { followUnderWay, isAnythingUnderWay } from '@/data/underWay';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { Layer } from '@/kit/components/modals/Layer';
import { NorimText } from '@/kit/components/NorimText';
import { floatingShadow, type, useTheme } from '@/kit/components/theme';
import { useIsCutOff } from '@/store/useIsCutOff';
import { Ntrans } from '@/translations/Ntrans';

/** Also over an open sheet, whose button says no more than "Saving...". Presses go through it. */
const place = {
  position: 'fixed',
  left: 0,
  right: 0,
  bottom: 16,
  zIndex: 3000,
  alignItems: 'center',
  paddingHorizontal: 16,
  pointerEvents: 'none',
} as object as ViewStyle;

/** Browsers: why nothing comes and nothing is saved, and what becomes of it. */
export function CutOffLabel() {
  const isCutOff = useIsCutOff();
  const isSaving = useSyncExternalStore(followUnderWay, isAnythingUnderWay);
  const { surface, ink, inkSoft } = useTheme();
  const t = Ntrans.getAll();
  // In the page, dialogs lie beside the app and not in it.
  return (
    <Layer>
      <View role="status" style={place}>
        {isCutOff && (
          <View
            style={[
              {
                flexDirection: 'row',
                alignItems: 'center',
                gap: 12,
                maxWidth: 560,
                padding: 12,
                paddingHorizontal: 20,
              },
              { borderRadius: 12, backgroundColor: surface },
              floatingShadow,
            ]}
          >
            <FeatherIcon name="cloud-off" size={20} color={inkSoft} />
            <View style={{ flexShrink: 1 }}>
              <NorimText text={Ntrans.getT(t.no_connection)} style={[type('strong'), { color: ink }]} />
              <NorimText
                text={Ntrans.getT(isSaving ? t.saved_when_reached : t.goes_on_by_itself)}
                style={[type('body'), { color: inkSoft }]}
              />
            </View>
          </View>
        )}
      </View>
    </Layer>
  );
}

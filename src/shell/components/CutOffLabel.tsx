import { useSyncExternalStore } from 'react';
import { useWindowDimensions, View, type ViewStyle } from 'react-native';
import { serverRoom } from '@/data/serverRoom';
import { followUnderWay, isAnythingUnderWay } from '@/data/underWay';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { Layer } from '@/kit/components/modals/Layer';
import { NorimText } from '@/kit/components/NorimText';
import { floatingShadow, type, useTheme } from '@/kit/components/theme';
import { useGlobal } from '@/store/GlobalContext';
import { useIsCutOff } from '@/store/useIsCutOff';
import { Ntrans } from '@/translations/Ntrans';

/** Below this width, as on whiteboards, there is no side bar to lie upon, and only the gap at the upper edge is free. */
const NARROW = 660;

/** Also beside an open sheet, whose button says no more than "Saving...". Presses go through it. */
const place = { position: 'fixed', zIndex: 3000, pointerEvents: 'none' } as object as ViewStyle;
const corner: ViewStyle = { left: 12, bottom: 12, width: 276 };
const edge: ViewStyle = { left: 0, right: 0, top: 2, alignItems: 'center' };

/** Browsers: why nothing comes and nothing is saved, and what becomes of it. */
export function CutOffLabel() {
  // Around a phone's whiteboard the phone says so itself, over the place of this label.
  const isCutOff = useIsCutOff() && !window.isInsideNorimApp;
  const isFull = useSyncExternalStore(serverRoom.subscribe, serverRoom.isMissing);
  const isSaving = useSyncExternalStore(followUnderWay, isAnythingUnderWay);
  const isOnWhiteboard = useGlobal((global) => global.isOnWhiteboard);
  const isAtEdge = useWindowDimensions().width < NARROW || isOnWhiteboard;
  const { surface, ink, inkSoft } = useTheme();
  const t = Ntrans.getAll();
  const whenCutOff = isSaving ? t.saved_when_reached : t.goes_on_by_itself;
  const size = isAtEdge
    ? { paddingVertical: 2, paddingHorizontal: 12, borderRadius: 16 }
    : { padding: 16, borderRadius: 12 };
  // In the page, dialogs lie beside the app and not in it.
  return (
    <Layer>
      <View aria-live="polite" style={[place, isAtEdge ? edge : corner]}>
        {(isCutOff || isFull) && (
          <View
            role="status"
            style={[{ flexDirection: 'row', gap: 10, backgroundColor: surface }, size, floatingShadow]}
          >
            <FeatherIcon name="cloud-off" size={isAtEdge ? 16 : 20} color={inkSoft} />
            <View style={{ flexShrink: 1 }}>
              <NorimText
                text={Ntrans.getT(isCutOff ? t.no_connection : t.server_is_full)}
                style={[type(isAtEdge ? 'note' : 'strong'), { color: ink }]}
              />
              {!isAtEdge && (
                <NorimText
                  text={Ntrans.getT(isCutOff ? whenCutOff : t.saved_when_room)}
                  style={[type('note'), { color: inkSoft }]}
                />
              )}
            </View>
          </View>
        )}
      </View>
    </Layer>
  );
}

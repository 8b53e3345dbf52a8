import { ScrollView, Text, useWindowDimensions, View } from 'react-native';
import { useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import { LinearGradient } from '../LinearGradient';
import { NorimOfficialButton } from '../NorimOfficialButton';
import { floatingShadow, type, useTheme } from '../theme';
import { useColumnWidth } from '../useColumnWidth';
import { BaseModal } from './BaseModal';
import type { BottomHalfModalProps } from './bottomHalfModalProps';
import { CloseButton } from './CloseButton';
import { SheetPicture } from './SheetPicture';

/** The browser's form of the sheet: a card in the middle of the window. */
export function BottomHalfModal(props: BottomHalfModalProps) {
  const { backdropOpacity = props.tallScreen ? 0.6 : 0.7, onHide } = props;
  return (
    <BaseModal
      from="center"
      visible={props.visible}
      label={props.title}
      overlayOpacity={props.darkBackdrop ? 0.95 : backdropOpacity}
      onTouchOutside={onHide}
      onHardwareBackPress={onHide}
      onShow={props.onShow}
      avoidKeyboard={props.avoidKeyboard}
    >
      <Card {...props} />
    </BaseModal>
  );
}

function Card(props: BottomHalfModalProps) {
  const { title, description, padding = 20, onOk, onCancel, showTopCloseButton = true } = props;
  const { isImmersive } = useSettings();
  const { width: window } = useWindowDimensions();
  const { ink, quiet, ground, accentDeep, sun } = useTheme();
  const columnWidth = useColumnWidth();
  const t = Ntrans.getAll();
  const width = Math.min(
    window - 32,
    props.tallScreen || props.extraLargeModalForWeb ? columnWidth : Math.min(560, columnWidth),
  );
  const seeThrough = props.bgColor === 'transparent';
  const hasButtons = showTopCloseButton || props.showTopSaveButton;

  return (
    <View
      style={[
        { width, padding, paddingBottom: props.paddingBottom ?? 28, borderRadius: 25 },
        !seeThrough && floatingShadow,
        props.containerViewStyle,
        { backgroundColor: props.bgColor ?? ground, paddingTop: props.paddingTop ?? 20 },
        {
          maxHeight: props.maxWebHeight || '80vh',
          maxWidth: Math.min(window - 32, columnWidth),
          overflow: 'hidden',
        } as object,
      ]}
    >
      {isImmersive && props.followImmersive && (
        <LinearGradient colors={[sun, accentDeep]} style={{ position: 'absolute', inset: 0, opacity: 0.35 }} />
      )}
      {hasButtons && (
        <View
          style={{
            flexDirection: 'row',
            justifyContent: 'space-between',
            alignItems: 'center',
            minHeight: 40,
            paddingHorizontal: Math.max(0, 12 - padding),
            marginTop: -4,
            marginLeft: -8,
            marginBottom: title || description ? 0 : 8,
          }}
        >
          {showTopCloseButton ? <CloseButton onPress={props.onHide} color={props.topCloseButtonColor} /> : <View />}
          {props.showTopSaveButton && (
            <NorimOfficialButton
              text={props.saveButtonTitle ?? Ntrans.getT(t.save)}
              onPress={props.onSave}
              color={props.saveButtonColor}
              top={0}
              height={40}
              sidePadding={26}
            />
          )}
        </View>
      )}
      <ScrollView style={{ flexGrow: 0, flexShrink: 1 }} keyboardShouldPersistTaps="handled">
        {(props.showDescriptionAndTitle ?? true) && (title || description) ? (
          <View style={{ paddingHorizontal: Math.max(0, 24 - padding), paddingBottom: 20 }}>
            {title ? (
              <Text role="heading" style={[type('title'), { color: ink, textAlign: 'center' }, props.titleStyle]}>
                {title}
              </Text>
            ) : null}
            {description ? (
              <Text style={[type('long'), { color: ink, textAlign: 'center', marginTop: 12 }]}>{description}</Text>
            ) : null}
          </View>
        ) : null}
        <SheetPicture {...props} />
        {props.children}
      </ScrollView>
      {(onOk || onCancel) && (
        <View style={{ flexDirection: 'row', justifyContent: 'center', gap: 16, marginTop: 28 }}>
          {onCancel && (
            <NorimOfficialButton
              text={props.cancelButtonTitle ?? Ntrans.getT(t.cancel)}
              onPress={onCancel}
              color={quiet}
              top={0}
              style={{ width: 150 }}
            />
          )}
          {onOk && (
            <NorimOfficialButton
              text={props.okButtonTitle ?? Ntrans.getT(t.ok)}
              onPress={onOk}
              top={0}
              style={{ width: 150 }}
            />
          )}
        </View>
      )}
    </View>
  );
}

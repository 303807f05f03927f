import { SnapSheet, type SnapSheetHandle } from '@platform/react_native/SnapSheet';
import {
  type ComponentType,
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useIntl } from 'react-intl';
import { InteractionManager, Keyboard, type StyleProp, View, type ViewStyle } from 'react-native';
import { Events } from '@/constants';
import { useIsTablet, useTextScale } from '@/hooks/device';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from '@/hooks/navigation';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { DeviceEvents } from '@/utils/device_events';
import { hapticFeedback } from '@/utils/general';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /** The id of the screen whose content is this sheet. */
  componentId: string;
  renderContent: () => ReactNode;
  /** Heights at which the sheet rests, in points or as "50%" of the screen. At the first, lowest one it is closed. */
  snapPoints?: readonly (number | string)[];
  initialSnapIndex?: number;
  /** Stays at the lower edge, on top of the content. */
  footerComponent?: ComponentType;
  /** The id of the close button that the top bar has on a tablet. */
  closeButtonId?: string;
  contentStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

/** More than the greatest height of a window on a tablet. */
const MOST_IN_WINDOW = 620;

const DEFAULT_SNAP_POINTS = [1, '50%', '80%'];

/** Also applies when the device asks for reduced motion. */
const SPRING = { mass: 0.3, stiffness: 121.6, restDisplacementThreshold: 0.3 };

/** On a phone a panel that rises from the lower edge and can be dragged down; on a tablet the content of a window. */
export function BottomSheet({ componentId, closeButtonId = '', ...props }: Props) {
  const [isInWindow] = useState(useIsTablet()); // fixed when the screen opens, since the screen keeps its form
  const sheet = useRef<SnapSheetHandle>(null);
  const dismiss = useCallback(() => void dismissModal({ componentId }), [componentId]);
  const close = useCallback(() => (sheet.current ? sheet.current.close() : dismiss()), [dismiss]);

  useEffect(() => {
    hapticFeedback();
    Keyboard.dismiss();
  }, []);
  // Before the sheet is painted: whoever presses a row at once waits until the sheet has closed.
  useLayoutEffect(() => {
    const subscription = DeviceEvents.addListener(Events.CLOSE_BOTTOM_SHEET, close);
    return () => subscription.remove();
  }, [close]);
  useAndroidHardwareBackHandler(componentId, close);
  useNavButtonPressed(closeButtonId, componentId, { callback: dismiss, values: [dismiss] });

  const nativeID = SecurityManagerSingleton.getShieldScreenId(componentId);
  return isInWindow ? (
    <InWindow {...props} nativeID={nativeID} />
  ) : (
    <OverScreen {...props} ref={sheet} onClose={dismiss} />
  );
}

type ContentProps = Omit<Props, 'componentId' | 'closeButtonId'>;

interface InWindowProps extends ContentProps {
  nativeID: string;
}

/**
 * If the sheet of a phone would rest at a height in points, the window is as high as its content, and at most as the
 * highest snap point.
 */
function InWindow({ nativeID, renderContent, footerComponent: Footer, contentStyle, testID, ...props }: InWindowProps) {
  const styles = getStyleSheet(useTheme());
  const textScale = useTextScale();
  const [, rest, highest = rest] = props.snapPoints ?? [];
  const most = typeof highest === 'number' ? highest * textScale : MOST_IN_WINDOW;
  const height = typeof rest === 'number' ? { maxHeight: most } : { flexBasis: most };
  return (
    <View nativeID={nativeID} style={[styles.window, height]}>
      <View style={styles.line} />
      <View style={[styles.content, styles.contentInWindow, contentStyle]} testID={testID && `${testID}.screen`}>
        {renderContent()}
      </View>
      {Footer && <Footer />}
    </View>
  );
}

interface OverScreenProps extends ContentProps {
  ref: Ref<SnapSheetHandle>;
  onClose: () => void;
}

function OverScreen(props: OverScreenProps) {
  const { ref, renderContent, snapPoints = DEFAULT_SNAP_POINTS, initialSnapIndex = 1, footerComponent: Footer } = props;
  const styles = getStyleSheet(useTheme());
  const { formatMessage } = useIntl();
  const { hold, release } = useInteractionHandle();
  const textScale = useTextScale();
  return (
    <SnapSheet
      ref={ref}
      snapPoints={snapPoints.map((point) => (typeof point === 'number' ? point * textScale : point))}
      initialIndex={initialSnapIndex}
      spring={SPRING}
      backdropOpacity={0.6}
      closeLabel={formatMessage({ id: t('channel_info.close'), defaultMessage: 'Close' })}
      handle={<View style={styles.indicator} />}
      footer={Footer && <Footer />}
      style={styles.panel}
      onMoveStart={hold}
      onRest={(index) => {
        release();
        if (index === 0) props.onClose();
      }}
    >
      <View style={[styles.content, props.contentStyle]} testID={props.testID && `${props.testID}.screen`}>
        {renderContent()}
      </View>
    </SnapSheet>
  );
}

/** Makes `InteractionManager.runAfterInteractions` wait while the sheet moves. */
function useInteractionHandle() {
  const handle = useRef<number>(undefined);
  const hold = useCallback(() => {
    handle.current ??= InteractionManager.createInteractionHandle();
  }, []);
  const release = useCallback(() => {
    if (handle.current !== undefined) InteractionManager.clearInteractionHandle(handle.current);
    handle.current = undefined;
  }, []);
  useEffect(() => {
    hold();
    return release;
  }, [hold, release]);
  return { hold, release };
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  panel: {
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderTopLeftRadius: 24,
    borderTopRightRadius: 24,
    borderWidth: 1,
    borderBottomWidth: 0,
    boxShadow: '0 8px 24px rgba(0, 0, 0, 0.12)',
  },
  indicator: {
    backgroundColor: 'white',
    borderRadius: 25,
    height: 5,
    left: 0,
    marginHorizontal: 'auto',
    opacity: 0.9,
    position: 'absolute',
    right: 0,
    top: -15,
    width: 62.5,
  },
  // Texts may wrap, and then need more room than the given heights, and a phone may be turned.
  content: { flex: 1, overflowX: 'hidden', overflowY: 'auto', paddingHorizontal: 20, paddingTop: 20 },

  window: { backgroundColor: centerChannelBg, flexGrow: 1, flexShrink: 1 },
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1 },
  contentInWindow: { paddingBottom: 12, paddingTop: 8 },
}));

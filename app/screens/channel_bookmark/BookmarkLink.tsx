/*
 * Edits the address of a bookmark and has it checked, showing a spinner or an error meanwhile. The
 * text lives here, while `useLinkCheck` holds the state of the check and passes a good result to
 * `setBookmark`. Typing, the Enter key, mounting with an unchecked address and a new connection
 * can each lead to a check.
 */
import { Platform } from '@platform/react_native/platform';
import { useEffect, useEffectEvent, useState } from 'react';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { Loading } from '@/components/Loading';
import { useReconnection } from '@/hooks/use_reconnection';
import { t } from '@/i18n/messages';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import type { FoundLink } from './bookmark_form';
import { useLinkCheck } from './use_link_check';

interface Props {
  disabled: boolean;
  initialUrl?: string;
  /** Whether the initial address has yet to be checked. */
  isUnchecked?: boolean;
  onType: (text: string) => void;
  /** Called when the address in the field has been checked. */
  setBookmark: (link: FoundLink) => void;
}

/**
 * Typing waits this long before a check; the other triggers pass 0 and don't wait.
 */
const TYPING_PAUSE_MS = 800;

const LABEL = { id: t('channel_bookmark_add.link'), defaultMessage: 'Link' };
/**
 * Keyed by the state of the check. A state without an entry, such as `due` or `running`, yields
 * undefined, and the field then shows no error.
 */
const FAILURES: Partial<Record<string, MessageDescriptor>> = {
  invalid: { id: t('channel_bookmark_add.link.invalid'), defaultMessage: 'Please enter a valid link' },
  offline: { id: t('connection_banner.not_connected'), defaultMessage: 'No internet connection' },
  insecure: {
    id: t('mobile.server_url.insecure'),
    defaultMessage: 'A secure connection to this server isn’t possible.',
  },
};
const DESCRIPTION = {
  id: t('channel_bookmark_add.link.input.description'),
  defaultMessage: 'Add a link to any post, file, or any external link',
};

/** The field for the bookmark's address. The address is checked when the user pauses typing. */
export function BookmarkLink({ disabled, initialUrl = '', isUnchecked = false, onType, setBookmark }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  // `initialUrl` is read only on mount. Later changes of that prop, which the parent makes as the
  // user types, don't reach the field.
  const [text, setText] = useState(initialUrl);
  const { state, check } = useLinkCheck(setBookmark);
  // An address left unchecked by an earlier editor would otherwise stay so until the user typed
  // again.
  const begin = useEffectEvent(() => isUnchecked && check(text, 0));
  useEffect(() => void begin(), []);
  // Only a check that failed for want of a connection is repeated; an address found invalid isn't
  // tried again.
  useReconnection(() => state === 'offline' && check(text, 0));
  const failure = FAILURES[state];

  // The parent hears of every change at once, before the check is even due, so its form can't go
  // on offering the result for the previous text.
  function type(typed: string) {
    onType(typed);
    setText(typed);
    check(typed, TYPING_PAUSE_MS);
  }

  // Enter skips the pause if a check is due, or repeats one that failed. During a running check or
  // after a good one it does nothing.
  return (
    <View>
      <FloatingTextInput
        theme={theme}
        label={formatMessage(LABEL)}
        value={text}
        onChangeText={type}
        onSubmitEditing={() => (state === 'due' || failure) && check(text, 0)}
        error={failure && formatMessage(failure)}
        endAdornment={state === 'running' && <Loading size="small" />}
        editable={!disabled}
        autoCapitalize="none"
        autoCorrect={false}
        autoFocus={!initialUrl}
        keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
        keyboardType={Platform.OS === 'ios' ? 'url' : 'default'}
        returnKeyType="go"
      />
      <Text style={getStyleSheet(theme).description}>{formatMessage(DESCRIPTION)}</Text>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  description: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.56), marginTop: 8 },
}));

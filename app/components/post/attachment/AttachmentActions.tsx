/*
 * Draws the buttons and menus of one attachment and sends each press or pick to the server.
 * Actions without an id or a name are dropped first, then `Portion` passes on the ones to draw,
 * and the action's type decides between menu and button. Both controls send the post's id, the
 * action's id and the same description of the place, and both show a failure in an alert. A menu
 * also reads its choice from the stored post, so it can follow changes that arrive later.
 */
import { type IntlShape, useIntl } from 'react-intl';
import { Alert, processColor, View } from 'react-native';
import { postActionWithCookie, selectAttachmentMenuAction } from '@/actions/remote/integration';
import { CardButton, costOfControl } from '@/components/post/card/CardButton';
import { CardMenu } from '@/components/post/card/CardMenu';
import { getCardStyles } from '@/components/post/card/card_styles';
import type { PostRow } from '@/components/post/post_row';
import { Portion } from '@/components/post/show_more/Portion';
import type { Theme } from '@/constants/preferences';
import { useServerUrl } from '@/hooks/server_context';
import { useTheme } from '@/theme/theme_context';
import type { DialogOption, PostAction } from '@/types/integration';
import { filterOptions } from '@/utils/integration/integration';
import { getStatusColors } from '@/utils/integration/message_attachment';
import { attachmentsOf } from '@/utils/post/post_cards';
import { getOutcomeMessage } from '@/utils/server/client_error';
import { secureGetFromRecord } from '@/utils/values';

interface Props {
  actions: readonly PostAction[];
  part: string;
  row: PostRow;
}

export function AttachmentActions({ actions, part, row }: Props) {
  const styles = getCardStyles(useTheme());
  // Empty strings count as missing too. The id is needed as the React key and in the request, and
  // the name as the label or placeholder.
  const shown = actions.filter(isNamed);
  if (!shown.length) return null;
  return (
    <Portion part={part} items={shown} costOf={costOfControl}>
      {(drawn) => (
        <View style={styles.controls}>
          {drawn.map((action) => {
            const Control = action.type === 'select' ? ActionMenu : ActionButton;
            return <Control key={action.id} action={action} row={row} />;
          })}
        </View>
      )}
    </Portion>
  );
}

type NamedAction = PostAction & { id: string; name: string };

const isNamed = (action: PostAction): action is NamedAction => Boolean(action.id && action.name);

interface ControlProps {
  action: NamedAction;
  row: PostRow;
}

/**
 * The post's id is part of it, so that equal action ids in two posts still give different names.
 */
const controlOf = ({ action, row }: ControlProps) => `${row.post.id} ${action.id}`;

const dialogPlaceOf = ({ post, teamId }: PostRow) => ({
  channel_id: post.channelId,
  team_id: teamId,
  root_id: post.rootId,
});

function ActionButton(props: ControlProps) {
  const { row } = props;
  const { id, name, style = '', cookie = '', disabled } = props.action;
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const color = colorOf(style, useTheme());
  const send = async () =>
    alertFailure(
      intl,
      await postActionWithCookie(serverUrl, row.post.id, { actionId: id, cookie, place: dialogPlaceOf(row) }),
    );
  return <CardButton control={controlOf(props)} color={color} disabled={disabled} label={name} onPress={send} />;
}

function alertFailure(intl: IntlShape, { error }: { error?: Error }) {
  if (error) Alert.alert('', getOutcomeMessage(error, intl));
}

/** Returns a button's colour, or undefined for an invalid one. */
function colorOf(style: string, theme: Theme) {
  // A style is first looked up as a name, where a status colour wins over a theme entry of the
  // same name because it is spread later. If nothing is found, the style itself is parsed as a
  // colour.
  const argb = processColor(secureGetFromRecord({ ...theme, ...getStatusColors(theme) }, style) ?? style);
  // `processColor` puts the alpha into the top byte, which the mask removes. The padding restores
  // leading zeros: 0xff00007f becomes 0x7f, then "7f", then "#00007f".
  return typeof argb === 'number' ? `#${(argb & 0xffffff).toString(16).padStart(6, '0')}` : undefined;
}

function ActionMenu(props: ControlProps) {
  const { action, row } = props;
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const send = async (option: DialogOption) => {
    const answer = await selectAttachmentMenuAction(serverUrl, row.post.id, {
      actionId: action.id,
      selectedOption: option.value,
      place: dialogPlaceOf(row),
    });
    alertFailure(intl, answer);
    // Tells the menu whether the pick went through. A failure has been shown in the alert by then.
    return !answer.error;
  };
  // `chosen` looks the action up again at each call, while `defaultOption` comes from the action
  // that was passed in for this drawing.
  return (
    <CardMenu
      control={controlOf(props)}
      postId={row.post.id}
      dataSource={action.data_source}
      defaultOption={defaultOf(action)}
      server={{ chosen: () => defaultOf(actionNow(props))?.value, changes: () => row.post.observe() }}
      disabled={action.disabled}
      onPick={send}
      options={filterOptions(action.options)}
      placeholder={action.name}
      teamId={row.teamId}
    />
  );
}

/** The action as it is stored now, also while its row isn't drawn. */
const actionNow = ({ action, row }: ControlProps) =>
  attachmentsOf(row.post.props)
    .flatMap(({ actions = [] }) => actions ?? [])
    .find(({ id }) => id === action.id) ?? action;

/**
 * The check of `value` keeps an option with an empty value from matching an empty default. With
 * options "a" and "b" and the default "b", only "b" remains and is returned. Without options or a
 * match, the result is undefined.
 */
const defaultOf = ({ options, default_option }: PostAction) =>
  filterOptions(options?.filter(({ value }) => value && value === default_option))?.[0];

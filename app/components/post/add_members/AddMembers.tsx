/*
 * Tells the reader which mentioned people aren’t in the channel and adds them when a link is
 * pressed. The post’s props are the source of it all: they are read on each render, and after a
 * press the post is removed or its props are rewritten, so the offer needs no state of its own.
 * People outside the linked groups are listed separately and without a link. A failed request ends
 * in an alert that names those who are left.
 */
import { Fragment } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert, Text } from 'react-native';
import { changeLocalProps, removePost, sendAddToChannelEphemeralPost } from '@/actions/local/post';
import { addMembersToChannel } from '@/actions/remote/channel_membership';
import { AtMention } from '@/components/markdown/AtMention';
import { getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import type { PostRow } from '@/components/post/post_row';
import { General } from '@/constants';
import { useServerUrl } from '@/hooks/server_context';
import { useOneRequest } from '@/hooks/use_one_request';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { explainFailure } from '@/utils/alerts';
import { changeOpacity } from '@/utils/theme/color';
import { type MissingMembers, offerOnly, readAddMemberProps } from './add_member_props';

interface Props {
  row: PostRow;
  /** The name of the screen whose list contains the post. */
  location: string;
}

/** Lists people who were mentioned but aren't in the channel, and offers to add them. */
export function AddMembers({ row, location }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const requests = useOneRequest();
  const { post, channelType } = row;
  const missing = readAddMemberProps(post.props);
  // This stands after the hooks, which must run in the same order on each render. An unknown
  // channel type hides the offer too, because the link’s wording depends on it.
  if (!missing || !channelType) return null;

  const { usernames, outOfGroupsUsernames } = missing;
  // The press uses the lists of this render, so what gets added is what the reader saw.
  const add = () => void requests.run(() => addMembers(intl, serverUrl, { row, missing }));
  const place = { channelId: post.channelId, location };
  return (
    <>
      {usernames.length > 0 && (
        <Text style={styles.message}>
          <Mentions {...place} usernames={usernames} />{' '}
          {intl.formatMessage(usernames.length === 1 ? TEXTS.one : TEXTS.several)}
          <Text role="link" onPress={add} style={getMarkdownTextStyles(theme).link}>
            {intl.formatMessage(channelType === General.PRIVATE_CHANNEL ? TEXTS.addToPrivate : TEXTS.add)}
          </Text>
          {intl.formatMessage(TEXTS.history)}
        </Text>
      )}
      {outOfGroupsUsernames.length > 0 && (
        <Text style={styles.message}>
          <Mentions {...place} usernames={outOfGroupsUsernames} /> {intl.formatMessage(TEXTS.outOfGroups)}
        </Text>
      )}
    </>
  );
}

function Mentions({ usernames, ...place }: { usernames: readonly string[]; channelId: string; location: string }) {
  const and = useIntl().formatMessage(TEXTS.and);
  const { mention } = getMarkdownTextStyles(useTheme());
  return usernames.map((name, index) => (
    <Fragment key={name}>
      {index > 0 && (index === usernames.length - 1 ? and : ', ')}
      <AtMention {...place} mentionName={name} mentionStyle={mention} />
    </Fragment>
  ));
}

/**
 * Adds the people to the channel. The offer stays for those who couldn't be added, and is removed without any. In a
 * thread, also adds a note that the others have joined, since the server only posts one to the channel.
 */
async function addMembers(
  intl: IntlShape,
  serverUrl: string,
  { row: { post, currentUser }, missing }: { row: PostRow; missing: MissingMembers },
) {
  // The note needs the user’s name, so without a user nothing is sent and the offer stays.
  if (!currentUser) return;
  const { channelId, rootId } = post;
  const { error, notAdded } = await addMembersToChannel(serverUrl, channelId, {
    userIds: missing.userIds,
    postRootId: rootId,
  });
  // The name at a position belongs to the id at the same position. With the ids u1 and u2, the
  // names a and b, and u2 not added, b is left and a counts as added.
  const isLeft = (_name: string, at: number) => notAdded.includes(missing.userIds[at] ?? '');
  const left = missing.usernames.filter(isLeft);
  const added = missing.usernames.filter((name) => !left.includes(name));
  // The note comes before the offer is removed or changed, and it names just those who were added.
  // Outside a thread rootId is empty and this step is skipped.
  if (rootId && added.length) {
    const { username } = currentUser;
    await sendAddToChannelEphemeralPost(serverUrl, currentUser, {
      addedUsernames: added,
      messages: added.map((addedUsername) => intl.formatMessage(TEXTS.added, { username, addedUsername })),
      channelId,
      rootId,
    });
  }
  if (!error) return removePost(serverUrl, post);
  // If nobody was added, the props are still right and aren’t written. Otherwise the next press
  // pairs ids and names by position again, so notAdded has to be in the same order as the names in
  // left.
  if (added.length) {
    await changeLocalProps(serverUrl, post.id, offerOnly(post.props, { userIds: notAdded, usernames: left }));
  }
  const names = left.map((name) => `@${name}`).join(', ');
  Alert.alert(names, explainFailure(intl, error, intl.formatMessage(TEXTS.failed)));
}

/**
 * The pieces of the sentence are joined around the link without extra spaces. That is why some
 * texts end with a space and the one after the link begins with the question mark; translations
 * have to keep this up.
 */
const TEXTS = {
  and: { id: t('post_body.check_for_out_of_channel_mentions.link.and'), defaultMessage: ' and ' },
  one: {
    id: t('post_body.check_for_out_of_channel_mentions.message.one'),
    defaultMessage: 'was mentioned but is not in the channel. Would you like to ',
  },
  several: {
    id: t('post_body.check_for_out_of_channel_mentions.message.multiple'),
    defaultMessage: 'were mentioned but they are not in the channel. Would you like to ',
  },
  add: { id: t('post_body.check_for_out_of_channel_mentions.link.public'), defaultMessage: 'add them to the channel' },
  addToPrivate: {
    id: t('post_body.check_for_out_of_channel_mentions.link.private'),
    defaultMessage: 'add them to this private channel',
  },
  history: {
    id: t('post_body.check_for_out_of_channel_mentions.message_last'),
    defaultMessage: '? They will have access to all message history.',
  },
  outOfGroups: {
    id: t('post_body.check_for_out_of_channel_groups_mentions.message'),
    defaultMessage:
      'did not get notified by this mention because they are not in the channel. They are also not a member of the groups linked to this channel.',
  },
  added: {
    id: t('api.channel.add_member.added'),
    defaultMessage: '{addedUsername} added to the channel by {username}.',
  },
  failed: {
    id: t('mobile.channel_add_members.error'),
    defaultMessage: 'There has been an error and we could not add those users to the channel.',
  },
};

/**
 * The line height follows the spread, so it replaces any that the typography brings along.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  message: { ...typography('Body', 200), color: changeOpacity(centerChannelColor, 0.6), lineHeight: 20 },
}));

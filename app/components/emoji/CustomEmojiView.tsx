import { useEffect } from 'react';
import { fetchCustomEmojiInBatch } from '@/actions/remote/emoji';
import { useServerUrl } from '@/hooks/server_context';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { isUnicodeEmoji } from '@/utils/emoji/unicode_emoji';
import { pictureAddress } from '@/utils/file/picture_address';
import { EmojiLiteral } from './EmojiLiteral';
import { EmojiPicture } from './EmojiPicture';
import type { CustomEmojiProps } from './emoji_props';

interface Props extends CustomEmojiProps {
  /** Whether the server has custom emoji. */
  isEnabled: boolean;
  /** The custom emoji with this name. */
  stored: readonly { id: string }[];
}

export function CustomEmojiView({ name, isEnabled, stored: [emoji], ...props }: Props) {
  const serverUrl = useServerUrl();
  const isWanted = isEnabled && !emoji && Boolean(name) && !(name.length === 1 && isUnicodeEmoji(name));
  useEffect(() => {
    if (isWanted) fetchCustomEmojiInBatch(serverUrl, name);
  }, [isWanted, serverUrl, name]);

  const client = NetworkManagerSingleton.clients[serverUrl];
  if (!isEnabled || !emoji || !client) return <EmojiLiteral {...props} />;
  const address = pictureAddress(client.getCustomEmojiImageUrl(emoji.id));
  const onFailure = () => fetchCustomEmojiInBatch(serverUrl, name);
  return <EmojiPicture key={address} {...props} name={name} uri={address} onFailure={onFailure} />;
}

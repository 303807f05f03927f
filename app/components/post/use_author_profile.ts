/*
 * Collects from a post what its author's profile needs, including the name and picture that the
 * post may show instead of the author's own.
 */
import { useIntl } from 'react-intl';
import { openUserProfile } from '@/components/user/open_user_profile';
import type { PostModel } from '@/database/models/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useTheme } from '@/theme/theme_context';
import { ensureString } from '@/utils/values';

/** Returns a press handler that opens the profile of the post's author. */
export function useAuthorProfile(post: PostModel, location: string): () => void {
  const intl = useIntl();
  const theme = useTheme();
  // Props may be missing or of another type, so both overrides pass through `ensureString`.
  return usePreventDoubleTap(() =>
    openUserProfile(intl, theme, {
      userId: post.userId,
      channelId: post.channelId,
      location,
      userIconOverride: ensureString(post.props?.override_icon_url),
      usernameOverride: ensureString(post.props?.override_username),
    }),
  );
}

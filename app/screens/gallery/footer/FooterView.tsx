/*
 * Lays out the gallery's footer and runs the action chosen in it. A press in `Actions` sets the
 * action, which disables the buttons and mounts the matching toast component; that component does
 * the work and gets `setAction` to report back. Pages can set the action too, through device
 * events, but only while no toast is up. A profile picture is treated apart: it has no avatar or
 * channel beside it and no public link.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CopyPublicLink } from '@/components/file/CopyPublicLink';
import { DownloadWithAction } from '@/components/file/DownloadWithAction';
import { isOnServer } from '@/components/gallery/gallery_item';
import { Events } from '@/constants';
import type { GalleryAction } from '@/constants/events';
import { GALLERY_FOOTER_HEIGHT } from '@/constants/gallery';
import type { UserModel } from '@/database/models/user';
import { useSafeAreaInsets } from '@/hooks/device';
import type { GalleryFooterProps } from '@/screens/gallery/gallery_props';
import { DeviceEvents } from '@/utils/device_events';
import { displayUsername } from '@/utils/user/user';
import { ensureString, fieldsOf } from '@/utils/values';
import { Actions } from './Actions';
import { Avatar } from './Avatar';
import { Details } from './Details';

interface Props extends GalleryFooterProps {
  /**
   * Comes from the post and has no guaranteed shape, so its fields are read through `fieldsOf` and
   * `ensureString`.
   */
  postProps: unknown;
  author: UserModel | undefined;
  channelName: string;
  isDirectChannel: boolean;
  currentUserId: string;
  teammateNameDisplay: string;
  enablePostUsernameOverride: boolean;
  enablePostIconOverride: boolean;
  publicLinkEnabled: boolean;
  canDownloadFiles: boolean;
}

export function FooterView(props: Props) {
  const { item, author, hideActions, style } = props;
  const { bottom, left, right } = useSafeAreaInsets();
  // Shared by the buttons, the toasts and the events, so that one action at a time is in progress.
  const [action, setAction] = useGalleryAction();
  const isAvatar = item.type === 'avatar';
  return (
    <>
      <View style={style} testID="gallery.footer">
        <View style={[styles.ground, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}>
          <View style={styles.bar}>
            {!isAvatar && <Avatar author={author} overrideIconUrl={overrideIconUrlOf(props)} />}
            <Details
              channelName={isAvatar ? '' : props.channelName}
              isDirectChannel={props.isDirectChannel}
              ownPost={author?.id === props.currentUserId}
              userDisplayName={isAvatar ? item.name : sharerOf(props)}
            />
            {!hideActions && isOnServer(item) && (
              <Actions
                canDownloadFiles={props.canDownloadFiles}
                publicLinkEnabled={props.publicLinkEnabled && !isAvatar}
                disabled={action !== 'none'}
                onAction={setAction}
                hasCaptions={props.hasCaptions}
                captionEnabled={props.captionEnabled}
                onCaptionsPress={props.onCaptionsPress}
              />
            )}
          </View>
        </View>
      </View>
      {/* Beside the footer, which is hidden while a video plays. */}
      <View style={styles.toast}>
        {(action === 'downloading' || action === 'sharing') && (
          <DownloadWithAction action={action} item={item} setAction={setAction} />
        )}
        {action === 'copying' && <CopyPublicLink item={item} setAction={setAction} />}
      </View>
    </>
  );
}

/** The action in progress. While the footer shows a toast, events of the pages are ignored: they would end its work. */
function useGalleryAction() {
  const [action, setAction] = useState<GalleryAction>('none');
  // An action set by a page that isn't one of these three shows no toast. It disables the buttons,
  // yet the footer keeps listening, so a later "none" from the page can enable them again.
  const hasToast = action === 'downloading' || action === 'sharing' || action === 'copying';
  // Depends on `hasToast`, not on `action`, so the subscription is kept when one action without a
  // toast follows another. Once the toast's action ends, the effect runs again and listening
  // resumes.
  useEffect(() => {
    if (hasToast) return;
    const subscription = DeviceEvents.addListener(Events.GALLERY_ACTIONS, setAction);
    // Also runs when a toast appears, which is what cuts off the events during its work.
    return () => subscription.remove();
  }, [hasToast]);
  return [action, setAction] as const;
}

function sharerOf({ postProps, author, teammateNameDisplay, enablePostUsernameOverride }: Props) {
  // Either a disabled setting or an empty name is falsy and leads to the author's display name.
  const override = enablePostUsernameOverride && ensureString(fieldsOf(postProps).override_username);
  return override || displayUsername(author, { teammateNameDisplay });
}

/**
 * An empty result makes `Avatar` fall back to the author's own picture. That happens if the
 * setting is off or the post asks for the user's icon with the string "true".
 */
function overrideIconUrlOf({ postProps, enablePostIconOverride }: Props) {
  const { use_user_icon, override_icon_url } = fieldsOf(postProps);
  return enablePostIconOverride && use_user_icon !== 'true' ? ensureString(override_icon_url) : '';
}

const styles = StyleSheet.create({
  toast: { bottom: 0, position: 'absolute', width: '100%', zIndex: 1 },
  ground: { backgroundColor: '#000' },
  bar: {
    alignItems: 'center',
    borderTopColor: 'rgba(255, 255, 255, 0.12)',
    borderTopWidth: 1,
    flexDirection: 'row',
    gap: 12,
    height: GALLERY_FOOTER_HEIGHT,
    paddingLeft: 16,
    paddingRight: 8,
  },
});

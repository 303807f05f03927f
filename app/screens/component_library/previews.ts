import type { ComponentType } from 'react';
import { ButtonComponentLibrary } from './ButtonComponentLibrary';
import { BadgePreview, ChannelItemPreview, TeamIconPreview } from './ChannelPreviews';
import { BottomSheetPreview, NavHeaderPreview } from './FramePreviews';
import {
  AutoCompleteSelectorPreview,
  BoolSettingPreview,
  FloatingTextInputPreview,
  SearchBarPreview,
  TextSettingPreview,
} from './InputPreviews';
import {
  ProfilePicturePreview,
  SelectedUsersPreview,
  UserAvatarsStackPreview,
  UserItemPreview,
  UserListPreview,
} from './PeoplePreviews';
import {
  OptionBoxPreview,
  OptionItemPreview,
  RadioItemPreview,
  SettingBlockPreview,
  SlideUpPanelItemPreview,
} from './RowPreviews';
import {
  EmojiPreview,
  FileIconPreview,
  LoadingPreview,
  NoResultsPreview,
  ToastPreview,
  TutorialHighlightPreview,
} from './SignPreviews';
import {
  ErrorTextPreview,
  FormattedDatePreview,
  FormattedRelativeTimePreview,
  FormattedTextPreview,
  FormattedTimePreview,
  TagPreview,
} from './TextPreviews';

/** The components in the library, by name. To add one, add a line here. */
export const previews: Readonly<Record<string, ComponentType>> = {
  Button: ButtonComponentLibrary,
  AutoCompleteSelector: AutoCompleteSelectorPreview,
  Badge: BadgePreview,
  BoolSetting: BoolSettingPreview,
  BottomSheet: BottomSheetPreview,
  ChannelItem: ChannelItemPreview,
  Emoji: EmojiPreview,
  ErrorText: ErrorTextPreview,
  FileIcon: FileIconPreview,
  FloatingTextInput: FloatingTextInputPreview,
  FormattedDate: FormattedDatePreview,
  FormattedRelativeTime: FormattedRelativeTimePreview,
  FormattedText: FormattedTextPreview,
  FormattedTime: FormattedTimePreview,
  Loading: LoadingPreview,
  NavHeader: NavHeaderPreview,
  NoResultsWithTerm: NoResultsPreview,
  OptionBox: OptionBoxPreview,
  OptionItem: OptionItemPreview,
  ProfilePicture: ProfilePicturePreview,
  RadioItem: RadioItemPreview,
  SearchBar: SearchBarPreview,
  SelectedUsers: SelectedUsersPreview,
  SettingBlock: SettingBlockPreview,
  SlideUpPanelItem: SlideUpPanelItemPreview,
  Tag: TagPreview,
  TeamIcon: TeamIconPreview,
  TextSetting: TextSettingPreview,
  Toast: ToastPreview,
  TutorialHighlight: TutorialHighlightPreview,
  UserAvatarsStack: UserAvatarsStackPreview,
  UserItem: UserItemPreview,
  UserList: UserListPreview,
};

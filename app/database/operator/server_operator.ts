/*
 * Gathers the handler functions of the single tables into one object that stands for a server's
 * database. Each handler is a plain function that takes the operator as its first argument; the
 * class binds itself there, so callers pass only the remaining arguments. The handlers in turn use
 * the operator's database and the methods inherited from the base class to prepare and write rows.
 */
import { BaseDataOperator } from './base_operator';
import { handleChannelBookmark } from './bookmark';
import { handleCategories, handleCategoryChannels } from './category';
import { handleChannel, handleChannelInfo, handleChannelMembership } from './channel';
import { handleDraft } from './draft';
import { handleCustomEmojis } from './emoji';
import { handleFiles } from './file';
import {
  handleGroupChannelsForChannel,
  handleGroupMembershipsForMember,
  handleGroups,
  handleGroupTeamsForTeam,
} from './group';
import { handleMyChannel, handleMyChannelSettings } from './my_channel';
import { handlePosts } from './post';
import { handlePostsInChannel } from './posts_in_channel';
import { handlePreferences } from './preference';
import { handleReactions } from './reaction';
import { handleConfigs, handleRole, handleSystem } from './system';
import {
  handleMyTeam,
  handleTeam,
  handleTeamChannelHistory,
  handleTeamMemberships,
  handleTeamSearchHistory,
} from './team';
import { handleTeamThreadsSync, handleThreadInTeam, handleThreadParticipants, handleThreads } from './thread';
import { handleUsers } from './user';

/** Writes to a server's database. Handlers call each other as functions; all other code calls these methods. */
export class ServerDataOperator extends BaseDataOperator {
  /**
   * `bind` fixes the operator as the first argument, and the null is for a `this` that the
   * handlers get no use from. As the operator is bound, a method also works when it is passed on
   * without its object. These are instance fields, set after the base constructor has run, so that
   * constructor can't call them.
   */
  readonly handleRole = handleRole.bind(null, this);
  readonly handleSystem = handleSystem.bind(null, this);
  readonly handleConfigs = handleConfigs.bind(null, this);
  readonly handleCustomEmojis = handleCustomEmojis.bind(null, this);
  /**
   * Deletes stored reactions that a post's list lacks, unless `skipSync` is set.
   */
  readonly handleReactions = handleReactions.bind(null, this);
  readonly handleFiles = handleFiles.bind(null, this);
  readonly handleGroups = handleGroups.bind(null, this);
  readonly handleGroupChannelsForChannel = handleGroupChannelsForChannel.bind(null, this);
  readonly handleGroupTeamsForTeam = handleGroupTeamsForTeam.bind(null, this);
  readonly handleGroupMembershipsForMember = handleGroupMembershipsForMember.bind(null, this);
  readonly handleCategories = handleCategories.bind(null, this);
  readonly handleCategoryChannels = handleCategoryChannels.bind(null, this);
  readonly handleChannel = handleChannel.bind(null, this);
  readonly handleChannelInfo = handleChannelInfo.bind(null, this);
  readonly handleChannelMembership = handleChannelMembership.bind(null, this);
  readonly handleChannelBookmark = handleChannelBookmark.bind(null, this);
  readonly handleMyChannel = handleMyChannel.bind(null, this);
  readonly handleMyChannelSettings = handleMyChannelSettings.bind(null, this);
  readonly handlePosts = handlePosts.bind(null, this);
  /**
   * The action type decides how the stretches change; one without a handler gives an empty list.
   * The returned models can include a channel's fetch point besides the stretches.
   */
  readonly handlePostsInChannel = handlePostsInChannel.bind(null, this);
  readonly handleDraft = handleDraft.bind(null, this);
  readonly handleThreads = handleThreads.bind(null, this);
  readonly handleThreadParticipants = handleThreadParticipants.bind(null, this);
  readonly handleThreadInTeam = handleThreadInTeam.bind(null, this);
  readonly handleTeamThreadsSync = handleTeamThreadsSync.bind(null, this);
  readonly handleTeam = handleTeam.bind(null, this);
  readonly handleTeamMemberships = handleTeamMemberships.bind(null, this);
  readonly handleMyTeam = handleMyTeam.bind(null, this);
  readonly handleTeamChannelHistory = handleTeamChannelHistory.bind(null, this);
  readonly handleTeamSearchHistory = handleTeamSearchHistory.bind(null, this);
  readonly handleUsers = handleUsers.bind(null, this);
  /**
   * Without `sync`, the list is taken as changes and deletes nothing. With it, an empty list
   * deletes all stored preferences, whereas an undefined one changes nothing.
   */
  readonly handlePreferences = handlePreferences.bind(null, this);
}

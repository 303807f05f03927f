import type { Hub } from '@server/live/hub';
import type { ApiClientConfig } from '@/types/config';
import type { Store } from './store';

export interface ChatSettings {
  /** The password of all users who have none of their own. */
  password: string;
  /** 20 teams, 5,000 channels, 20,000 users and 100,000 posts instead of the small demo. */
  big?: boolean;
  /** Replaces parts of the configuration. */
  config?: ApiClientConfig;
  /** Answers `/_control/…`, for tests. */
  control?: boolean;
  /** In milliseconds. */
  sessionLength?: number;
  /** The address of the push proxy. Without it nobody gets notifications. */
  pushProxy?: string;
}

/** The running server, as the modules of each subject see it. A reset replaces the store. */
export interface Chat {
  readonly settings: ChatSettings;
  readonly hub: Hub;
  store: Store;
}

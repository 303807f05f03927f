/** The server's answer to a ping. */
export interface ApiPing {
  status: string;
  /** Whether push notifications reach the device that the ping named: "true", "false" or "unknown". */
  CanReceiveNotifications?: string;
}

/** How long the server keeps messages and files. */
export interface ApiDataRetentionPolicy {
  message_deletion_enabled: boolean;
  file_deletion_enabled: boolean;
  /** In milliseconds since the epoch. The server deletes what is older. */
  message_retention_cutoff: number;
  file_retention_cutoff: number;
}

export interface ApiTeamRetentionPolicy {
  team_id: string;
  /** In days. */
  post_duration: number;
}

export interface ApiChannelRetentionPolicy {
  channel_id: string;
  /** In days. */
  post_duration: number;
}

export interface ApiRetentionPolicies<Policy> {
  policies: Policy[];
  total_count: number;
}

export interface ApiTermsOfService {
  id: string;
  create_at: number;
  user_id: string;
  text: string;
}

export interface ApiPluginManifest {
  id: string;
  version: string;
  min_server_version?: string;
  webapp?: { bundle_path: string };
}

/** The answer to a request that has nothing to return: `status` is "OK". */
export interface ApiSuccess {
  status?: string;
}

export interface PerformanceReport {
  version: string;
  labels: { platform: string; agent: string };
  /** The times of the first and the last metric below. */
  start: number;
  end: number;
  counters: ApiPerformanceMetric[];
  histograms: ApiPerformanceMetric[];
}

export interface ApiPerformanceMetric {
  metric: string;
  value: number;
  timestamp: number;
  label?: Record<string, string>;
}

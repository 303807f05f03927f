export interface ApiSession {
  id: string;
  create_at: number;
  /** When the session ends; 0 or absent when it never does. */
  expires_at?: number;
  last_activity_at?: number;
  user_id: string;
  /** The push token that the device sent when it signed in. */
  device_id?: string;
  roles?: string;
  is_oauth?: boolean;
  expired_notify?: boolean;
  props?: { csrf?: string; os?: string; browser?: string; platform?: string; [name: string]: string | undefined };
}

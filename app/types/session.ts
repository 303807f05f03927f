export interface ApiSession {
  id: string;
  create_at: number;
  /** 0 or absent: never. */
  expires_at?: number;
  last_activity_at?: number;
  user_id: string;
  /** The push token that the session was made with. */
  device_id?: string;
  roles?: string;
  is_oauth?: boolean;
  expired_notify?: boolean;
  props?: { csrf?: string; os?: string; browser?: string; platform?: string; [name: string]: string | undefined };
}

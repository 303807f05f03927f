export interface ApiFileInfo {
  id?: string;
  user_id?: string;
  channel_id?: string;
  post_id?: string;
  create_at?: number;
  update_at?: number;
  delete_at?: number;
  name: string;
  extension: string;
  /** In bytes. */
  size: number;
  mime_type?: string;
  width?: number;
  height?: number;
  has_preview_image?: boolean;
  /** A tiny JPEG in base64. */
  mini_preview?: string | null;
  /** Set by the app: the upload's own id, before the server knows the file. */
  clientId?: string;
  /** Set by the app: where the file lies on the device. */
  localPath?: string;
  uri?: string;
  /** Set by the app when an upload fails. What has become of a draft's file, `uploadStateOf` tells. */
  failed?: boolean;
}

/** What an upload answers. */
export interface ApiFileUpload {
  file_infos: ApiFileInfo[];
  client_ids: string[];
}

export interface ApiFileSearch {
  order: string[];
  file_infos: Record<string, ApiFileInfo>;
  next_file_info_id?: string;
  prev_file_info_id?: string;
}

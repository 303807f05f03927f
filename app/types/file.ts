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
  /** A tiny preview: a JPEG in base64. */
  mini_preview?: string | null;
  /** Set by the app: names the upload until the server has given the file an id. */
  clientId?: string;
  /** Set by the app: the path of the file on this device. */
  localPath?: string;
  uri?: string;
  /** Set by the app when an upload fails. For a draft's file, ask `uploadStateOf` instead. */
  failed?: boolean;
}

/** The server's answer to an upload. */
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

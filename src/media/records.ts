/** A file of a task, in its `filesArray`. */
export interface FileAttachmentItem {
  name: string;
  type: string;
  /** "file:/…" is still on the phone and has to be uploaded. */
  uri: string;
  isImage?: boolean;
  isVideo?: boolean;
  /** Of a video its still picture. */
  thumbnail?: string | null;
}

/** routine_BGS/{id} */
export interface TimerBackgroundRecord {
  id: string;
  title: string;
  json?: string;
  thumbnailUrl?: string;
}

/** music/{id} */
export interface MusicRecord {
  id: string;
  title: string;
  url: string;
}

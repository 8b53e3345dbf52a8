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

/** A hit of the image search. */
export interface ImageSearchResultItem {
  url: string;
  /** The service's small copy. */
  previewUrl: string;
  /** The page on which it was found. */
  linkUrl: string;
}

/** What a web page says of itself. */
export interface LinkPreviewItem {
  title: string;
  description: string;
  image: string | null;
}

/** A chosen file where it lies now: in our storage, or on an offline phone. */
export interface StoredFileItem {
  name: string;
  url: string;
  /** Of a phone's video its still picture. */
  thumbnail: string | null;
}

/** The two numbers are texts, as they stand in the name of the object. */
export interface VideoDetails {
  url: string;
  height: string;
  width: string;
}

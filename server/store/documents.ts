export interface Documents {
  close(): void;
}

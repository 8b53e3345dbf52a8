export interface Objects {
  close(): void;
}

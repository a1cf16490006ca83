/** What the page around an editor knows of its document. */
export interface DocumentContext {
  editable: boolean;
  /** It is still being written. */
  isStreaming: boolean;
}

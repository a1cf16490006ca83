/** A frame of an app page with content that isn't ours, in a process of its own. */
export interface ContentFrame {
  /** The frame's own address, by which the page knows it too. */
  readonly url: string;
  /** Resolves once its process has time for an answer. Rejects when the frame is gone. */
  answer(): Promise<void>;
  /** Ends its process. The page lives on. */
  end(): void;
}

export interface ContentLoss {
  url: string;
  /** Whether its process has died or been ended, or the host had no such document. */
  reason: 'ended' | 'missing';
}

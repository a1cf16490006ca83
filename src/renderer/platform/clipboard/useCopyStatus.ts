import { useCallback, useState } from 'react';
import { useTimedFlag } from '../timing/useTimedFlag.ts';
import { type ClipboardValue, writeClipboard } from './writeClipboard.ts';

export type CopyStatus = 'idle' | 'copied' | 'error';

const confirmationMs = 2000;

/** Copies, and says for a moment how that went. */
export function useCopyStatus(durationMs: number = confirmationMs): {
  status: CopyStatus;
  /** Tells whether it worked. */
  copy: (value: ClipboardValue) => Promise<boolean>;
} {
  const [isFresh, setIsFresh] = useTimedFlag(durationMs);
  const [hasFailed, setHasFailed] = useState(false);
  const copy = useCallback(
    async (value: ClipboardValue) => {
      const isCopied = await writeClipboard(value).then(
        () => true,
        () => false,
      );
      setHasFailed(!isCopied);
      setIsFresh(true);
      return isCopied;
    },
    [setIsFresh],
  );
  const outcome = hasFailed ? 'error' : 'copied';
  return { status: isFresh ? outcome : 'idle', copy };
}

/** Whether something was copied a moment ago, and the function that copies. */
export function useCopiedFlag(): [isCopied: boolean, copy: (value: ClipboardValue) => Promise<boolean>] {
  const { status, copy } = useCopyStatus();
  return [status === 'copied', copy];
}

import { useCallback, useRef, useState } from 'react';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';

export interface SaveRunner {
  error: string | null;
  isSaving: boolean;
  /** Does nothing while another save runs. Returns whether this one worked. */
  run(task: () => Promise<unknown>, fallbackMessage: string): Promise<boolean>;
  clearError(): void;
}

export function useSingleFlightSave(): SaveRunner {
  const [error, setError] = useState<string | null>(null);
  const [isSaving, setIsSaving] = useState(false);
  // Two clicks can come before the first has rendered.
  const isRunning = useRef(false);

  const run = useCallback(async (task: () => Promise<unknown>, fallbackMessage: string) => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setError(null);
    setIsSaving(true);
    try {
      await task();
      return true;
    } catch (failure) {
      setError(textOf(failure) || fallbackMessage);
      return false;
    } finally {
      isRunning.current = false;
      setIsSaving(false);
    }
  }, []);
  const clearError = useCallback(() => setError(null), []);
  return { error, isSaving, run, clearError };
}

const textOf = (failure: unknown) =>
  failure instanceof ClientError ? failure.failure.display?.detail : undefined;

import { type Context, useContext } from 'react';

/** A part outside its whole is a mistake in the code, so it fails at once and says which. */
export function useRequiredContext<T>(context: Context<T | null>, part: string, whole: string): T {
  const value = useContext(context);
  if (value === null) throw new Error(`${part} must be used within ${whole}`);
  return value;
}

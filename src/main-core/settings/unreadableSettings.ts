/** The settings file can't be read, so a write would lose what it holds. */
export class TambSettingsUnreadableError extends Error {
  override name = 'TambSettingsUnreadableError';
  /** Logs once for each label, which names the write. */
  readonly logRefusal: (label: string) => void;

  constructor(logRefusal: (label: string) => void) {
    super('The settings can’t be changed while their file is unreadable');
    this.logRefusal = logRefusal;
  }
}

/** Gives back a refusal, for callers that can go on without the write. */
export function skipRefusedSettingsWrite(
  write: () => void,
  label: string,
): TambSettingsUnreadableError | undefined {
  try {
    write();
  } catch (failure) {
    if (!(failure instanceof TambSettingsUnreadableError)) throw failure;
    failure.logRefusal(label);
    return failure;
  }
}

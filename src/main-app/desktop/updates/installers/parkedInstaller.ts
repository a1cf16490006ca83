/** Puts a downloaded build in place of the running one, while the app quits. */
export interface ParkedInstaller {
  /** Comes last in a quit and returns at once. A failure is told through the callback, and the app still ends. */
  installOnQuit(stagedPath: string, options: InstallOnQuit): void;
  quit(): void;
}

export interface InstallOnQuit {
  /** Whether the app starts again afterwards where it otherwise wouldn't. */
  forceRun?: boolean;
  onSpawnError(error: unknown): void;
}

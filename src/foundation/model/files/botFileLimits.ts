const MIB = 1024 * 1024;

export const BOT_FILE_LIMITS = { fileBytes: 25 * MIB, totalBytes: 250 * MIB, fileCount: 200 };

export interface LibraryUsage {
  fileCount: number;
  totalBytes: number;
}

export type BotFileProblem = 'empty' | 'too-large' | 'too-many-files' | 'over-total-bytes';

export const libraryUsageOf = (files: readonly { sizeBytes: number }[]): LibraryUsage => ({
  fileCount: files.length,
  totalBytes: files.reduce((total, { sizeBytes }) => total + sizeBytes, 0),
});

/** Why one more file of this size doesn't go into a Bot's library. */
export function botFileUploadProblemOf(
  sizeBytes: number,
  usage: LibraryUsage,
): { kind: BotFileProblem } | null {
  if (sizeBytes === 0) return { kind: 'empty' };
  if (sizeBytes > BOT_FILE_LIMITS.fileBytes) return { kind: 'too-large' };
  if (usage.fileCount >= BOT_FILE_LIMITS.fileCount) return { kind: 'too-many-files' };
  return usage.totalBytes + sizeBytes > BOT_FILE_LIMITS.totalBytes ? { kind: 'over-total-bytes' } : null;
}

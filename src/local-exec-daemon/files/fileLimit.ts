export const DEFAULT_MAX_FILE_BYTES = 100 * 1024 * 1024;

export const fileTooLargeText = (size: number, limit: number): string =>
  `The file is too large: ${size} bytes, and the limit is ${limit}.`;

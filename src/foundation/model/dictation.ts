/** What a page records is what the service is told to expect. */
export const DICTATION_SAMPLE_RATE = 16_000;

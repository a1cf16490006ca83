/** Pages record at this rate, and the service is told to expect it. */
export const DICTATION_SAMPLE_RATE = 16_000;

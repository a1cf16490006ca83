export { useReadingFocus } from '../platform/behaviours/useReadingFocus.ts';

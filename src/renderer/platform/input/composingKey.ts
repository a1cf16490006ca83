/** Some input methods end the composition before the key that confirms it arrives; then only its code tells. */
const PROCESS_KEY_CODE = 229;

/** The key belongs to an input method. Enter then chooses among candidates, and must never send. */
export const isComposingKey = (event: KeyboardEvent): boolean =>
  event.isComposing || event.keyCode === PROCESS_KEY_CODE;

import type { SyntheticEvent } from 'react';

/** The field that Enter was pressed in is disabled meanwhile, so the focus goes to the button, which isn't. */
export const submitsForm = (submit: () => void) => (event: SyntheticEvent<HTMLFormElement, SubmitEvent>) => {
  event.preventDefault();
  // Forms of dialogs that stand within another one's are theirs alone.
  event.stopPropagation();
  event.nativeEvent.submitter?.focus();
  submit();
};

import type { SyntheticEvent } from 'react';

/** The field that Enter was pressed in is disabled meanwhile, so the focus goes to the button, which isn't. */
export const formSubmitHandler =
  (submit: () => void) => (event: SyntheticEvent<HTMLFormElement, SubmitEvent>) => {
    event.preventDefault();
    // A form in a nested dialog mustn't submit the form around it.
    event.stopPropagation();
    event.nativeEvent.submitter?.focus();
    submit();
  };

import { type FocusEvent, useState } from 'react';

/**
 * For the buttons that belong to a field, such as the eye of a password. Tab stops at them only when it comes from the
 * field, and only until the user types in it. So someone who fills in a form without looking gets from field to field,
 * there and back, and never types on a button.
 */
export function useButtonStops() {
  const [stage, setStage] = useState<'away' | 'entered' | 'typed'>('away');
  return {
    buttonTabIndex: stage === 'entered' ? undefined : -1,
    /** For the element that holds the field and its buttons. */
    stopHandlers: {
      onFocus: () => setStage((before) => (before === 'typed' ? before : 'entered')),
      onChange: () => setStage('typed'),
      onBlur: ({ target }: FocusEvent) => {
        // A user who looks at another program stays in the field.
        if (target !== document.activeElement) setStage('away');
      },
    },
  };
}

import { type FocusEvent, useState } from 'react';

/**
 * For the buttons that belong to a field, such as the eye of a password. Tab stops there only when it comes from the
 * field, and only until one types in it: whoever fills in a form without looking gets from field to field, there and
 * back, and what they type lands on no button.
 */
export function useButtonStops() {
  const [stage, setStage] = useState<'away' | 'entered' | 'typed'>('away');
  return {
    buttonTabIndex: stage === 'entered' ? undefined : -1,
    /** For what holds field and buttons. */
    stopHandlers: {
      onFocus: () => setStage((before) => (before === 'typed' ? before : 'entered')),
      onChange: () => setStage('typed'),
      onBlur: ({ target }: FocusEvent) => {
        // Whoever looks at another program stays in the field.
        if (target !== document.activeElement) setStage('away');
      },
    },
  };
}

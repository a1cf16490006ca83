import { type ChangeEvent, type CompositionEvent, useState } from 'react';

/**
 * For a field that changes what is typed, such as one that groups figures. Text from an input method is changed only
 * once it is complete. Otherwise its first letters would come again with each further one.
 */
export function useComposedText(shown: string, onChange: (field: HTMLInputElement) => void) {
  const [composed, setComposed] = useState<string | null>(null);
  return {
    value: composed ?? shown,
    onChange({ currentTarget, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      if ((nativeEvent as InputEvent).isComposing) setComposed(currentTarget.value);
      else onChange(currentTarget);
    },
    onCompositionEnd({ currentTarget }: CompositionEvent<HTMLInputElement>) {
      setComposed(null);
      onChange(currentTarget);
    },
  };
}

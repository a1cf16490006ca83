import { useEffect, useState } from 'react';
import { captureError } from '../errorReports.ts';

export interface MicrophoneChoice {
  deviceId: string;
  name: string;
}

/** A page without media devices has no microphone to choose. */
export const hasMediaDevices = (): boolean => 'mediaDevices' in navigator;

/**
 * The microphones to choose from; one may lack a name. There are none before the user has first allowed one: until
 * then the browser keeps them to itself.
 */
export function useMicrophones(): readonly MicrophoneChoice[] {
  const [choices, setChoices] = useState<readonly MicrophoneChoice[]>([]);
  useEffect(() => {
    if (!hasMediaDevices()) return;
    const { mediaDevices } = navigator;
    let isGone = false;
    const read = () => {
      mediaDevices.enumerateDevices().then(
        (devices) => {
          if (isGone) return;
          // The system's own choice stands there a second time, under this id.
          const inputs = devices.filter(
            ({ kind, deviceId }) => kind === 'audioinput' && deviceId !== '' && deviceId !== 'default',
          );
          setChoices(inputs.map(({ deviceId, label }) => ({ deviceId, name: label })));
        },
        (error: unknown) => captureError(error, { area: 'microphones', level: 'warning' }),
      );
    };
    read();
    mediaDevices.addEventListener('devicechange', read);
    return () => {
      isGone = true;
      mediaDevices.removeEventListener('devicechange', read);
    };
  }, []);
  return choices;
}

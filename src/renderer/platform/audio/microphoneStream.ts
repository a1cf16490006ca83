import { deviceProblemOf } from './deviceProblem.ts';

export const closeStream = (stream: MediaStream | null): void =>
  stream?.getTracks().forEach((track) => track.stop());

const open = (device: MediaTrackConstraints): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true, ...device },
  });

/**
 * Opens the microphone. It fails when the user or the system refuses, and when there is none. If the chosen one was
 * unplugged, the system's choice is opened.
 */
export async function openMicrophoneStream(deviceId: string | null): Promise<MediaStream> {
  if (deviceId === null) return open({});
  try {
    // Without `exact`, the browser would ignore the wish, and open the system's choice.
    return await open({ deviceId: { exact: deviceId } });
  } catch (error) {
    if (deviceProblemOf(error) !== 'missing') throw error;
    return open({});
  }
}

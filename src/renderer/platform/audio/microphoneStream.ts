import { deviceProblemOf } from './deviceProblem.ts';

export const closeStream = (stream: MediaStream | null): void =>
  stream?.getTracks().forEach((track) => track.stop());

const open = (device: MediaTrackConstraints): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true, ...device },
  });

/**
 * Opens the microphone. It fails when the user or the system refuses, and when there is none. A chosen one that was
 * pulled out gives way to the system's choice.
 */
export async function openMicrophoneStream(deviceId: string | null): Promise<MediaStream> {
  if (deviceId === null) return open({});
  try {
    // The browser passes over a mere wish, and opens the system's choice.
    return await open({ deviceId: { exact: deviceId } });
  } catch (error) {
    if (deviceProblemOf(error) !== 'missing') throw error;
    return open({});
  }
}

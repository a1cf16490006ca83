export const closeStream = (stream: MediaStream | null): void =>
  stream?.getTracks().forEach((track) => track.stop());

/** Opens the microphone. It fails when the user or the system refuses, and when there is none. */
export const openMicrophoneStream = (deviceId: string | null): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    audio: {
      echoCancellation: true,
      noiseSuppression: true,
      autoGainControl: true,
      // As a wish: a chosen microphone that was pulled out gives way to the next best.
      ...(deviceId !== null && { deviceId }),
    },
  });

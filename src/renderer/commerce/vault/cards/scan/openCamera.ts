export interface OpenCamera {
  /** All cameras, for a choice. Empty when they can't be listed. */
  devices: readonly { id: string; label: string }[];
  deviceId: string | undefined;
}

export interface CameraOptions {
  chosenId: string | undefined;
  signal: AbortSignal;
  /** The camera is gone; somebody may have unplugged it. The element would show its last picture for ever. */
  onGone(): void;
}

const stop = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop();
};

/** Shows a camera in the element until the signal aborts. A camera that opens only after that is released at once. */
export async function openCamera(
  video: HTMLVideoElement,
  { chosenId, signal, onGone }: CameraOptions,
): Promise<OpenCamera | undefined> {
  const { mediaDevices } = navigator;
  const stream = await mediaDevices.getUserMedia({
    audio: false,
    video: {
      width: { ideal: 1920 },
      height: { ideal: 1080 },
      ...(chosenId && { deviceId: { exact: chosenId } }),
    },
  });
  const close = () => {
    video.srcObject = null;
    stop(stream);
  };
  if (signal.aborted) {
    stop(stream);
    return undefined;
  }
  signal.addEventListener('abort', close, { once: true });
  for (const track of stream.getTracks()) track.addEventListener('ended', onGone, { signal });
  video.srcObject = stream;
  try {
    await video.play();
  } catch (error) {
    if (signal.aborted) return undefined;
    close();
    throw error;
  }
  const found = await mediaDevices.enumerateDevices().catch(() => []);
  if (signal.aborted) return undefined;
  return {
    devices: found
      .filter(({ kind }) => kind === 'videoinput')
      .map(({ deviceId, label }, index) => ({ id: deviceId, label: label || String(index + 1) })),
    deviceId: stream.getVideoTracks()[0]?.getSettings().deviceId ?? chosenId,
  };
}

const NOTES_HZ = [784, 1047];
const NOTE_GAP_S = 0.11;
const RING_S = 0.45;
const LOUDNESS = 0.12;

let isPlaying = false;

/** The sound of a Bot's message. Messages that come together share one. */
export function playChime(): void {
  // Before the user's first gesture a page can't play sound, and the chime must not come late.
  if (isPlaying || !navigator.userActivation.hasBeenActive) return;
  isPlaying = true;
  const audio = new AudioContext();
  const tones = NOTES_HZ.map((frequency, index) => {
    const at = audio.currentTime + index * NOTE_GAP_S;
    const tone = new OscillatorNode(audio, { frequency });
    const fade = new GainNode(audio, { gain: 0 });
    fade.gain
      .setValueAtTime(0, at)
      .linearRampToValueAtTime(LOUDNESS, at + 0.01)
      .exponentialRampToValueAtTime(0.001, at + RING_S);
    tone.connect(fade).connect(audio.destination);
    tone.start(at);
    tone.stop(at + RING_S);
    return tone;
  });
  tones.at(-1)?.addEventListener('ended', () => {
    isPlaying = false;
    void audio.close();
  });
}

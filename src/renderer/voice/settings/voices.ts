/** The voices that Bots can have. Only the first one’s name is translated. */
export const voicesWith = (defaultName: string): readonly { id: string; name: string }[] => [
  { id: '', name: defaultName },
  { id: 'alder', name: 'Alder' },
  { id: 'birch', name: 'Birch' },
  { id: 'cedar', name: 'Cedar' },
  { id: 'hazel', name: 'Hazel' },
  { id: 'linden', name: 'Linden' },
  { id: 'maple', name: 'Maple' },
  { id: 'rowan', name: 'Rowan' },
  { id: 'willow', name: 'Willow' },
];

export const VOICE_SPEEDS: readonly number[] = [0.75, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2];

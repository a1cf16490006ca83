/** What the screen's page and its server say to each other, as JSON. The server draws; the page only paints. */

export type Stroke =
  | { kind: 'box'; x: number; y: number; width: number; height: number; radius: number; color: string }
  | { kind: 'text'; x: number; y: number; text: string; font: string; color: string; hasCaret?: boolean }
  | { kind: 'wallpaper'; from: string; to: string };

export type ToPage =
  { kind: 'frame'; width: number; height: number; strokes: Stroke[] } | { kind: 'clipboard'; text: string };

export type ToScreen =
  | { kind: 'frame-request' }
  | { kind: 'quality'; level: number }
  | { kind: 'key'; key: string; isDown: boolean }
  | { kind: 'pointer'; x: number; y: number; buttons: number }
  | { kind: 'paste'; text: string };

const lights = [
  { hue: '#d98d68', isCloseLight: true },
  { hue: '#e3c27d', isCloseLight: false },
  { hue: '#7fae74', isCloseLight: false },
];

export const DemoWindowLights = ({ isClosePressed }: { isClosePressed: boolean }) => (
  <div className="tamb-demo__lights">
    {lights.map(({ hue, isCloseLight }) => (
      <i key={hue} data-pressed={(isCloseLight && isClosePressed) || undefined} style={{ background: hue }} />
    ))}
  </div>
);

export interface DemoBlockProps {
  left: number;
  top: number;
  width: number;
  height: number;
  radius: number;
  ink: string;
  isPressed?: boolean;
}

export const DemoBlock = ({ ink, radius, isPressed = false, ...place }: DemoBlockProps) => (
  <i
    className="tamb-demo__block"
    data-pressed={isPressed || undefined}
    style={{ ...place, borderRadius: radius, ...(!isPressed && { background: ink }) }}
  />
);

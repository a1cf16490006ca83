export interface Scale {
  name: string;
  unit: '' | 'px' | 'ms';
  steps: readonly (readonly [key: string, value: number | string])[];
}

const spacingSteps =
  '0-25 0-5 0-75 1 1-25 1-5 1-75 2 2-25 2-5 3 3-25 3-5 3-75 4 4-5 5 6 6-5 7 7-5 8 9 10 12 14 15 16 20'.split(
    ' ',
  );
const negativeSteps = '0-5 0-75 1 1-25 1-5 2 2-5 4'.split(' ');
const stepPx = (step: string) => Number(step.replace('-', '.')) * 4;

const scale = (name: string, unit: Scale['unit'], steps: Record<string, number | string>): Scale => ({
  name,
  unit,
  steps: Object.entries(steps),
});

/** In the order in which the sheet lists them. */
export const scales: readonly Scale[] = [
  scale('duration', 'ms', {
    instant: 50,
    fast: 100,
    normal: 150,
    slow: 200,
    slower: 300,
    drawer: 500,
    '1s': 1000,
    '2s': 2000,
  }),
  scale('easing', '', {
    standard: 'cubic-bezier(0.2, 0, 0, 1)',
    enter: 'cubic-bezier(0, 0, 0.2, 1)',
    exit: 'cubic-bezier(0.4, 0, 1, 1)',
    heavy: 'cubic-bezier(0.3, 0.9, 0.2, 1)',
    spring: 'cubic-bezier(0.3, 1.5, 0.5, 1)',
  }),
  {
    name: 'spacing',
    unit: 'px',
    steps: [
      ...spacingSteps.map((step) => [step, stepPx(step)] as const),
      ...negativeSteps.map((step) => [`ne-${step}`, -stepPx(step)] as const),
    ],
  },
  scale('radius', 'px', {
    none: 0,
    xs: 2,
    sm: 4,
    base: 6,
    lg: 8,
    xl: 12,
    '2xl': 14,
    '3xl': 16,
    '4xl': 18,
    full: 9999,
  }),
  scale('height', 'px', { sm: 20, md: 24, lg: 28, xl: 32 }),
  scale('font-size', 'px', { xs: 11, sm: 12, base: 13, lg: 14, transcript: 15 }),
  scale('line-height', 'px', { xs: 14, sm: 16, base: 18, lg: 22, transcript: 24 }),
  scale('letter-spacing', 'px', {
    xs: 0.07,
    sm: 0,
    base: -0.08,
    lg: -0.15,
    xl: 0.08,
    '2xl': -0.46,
    '3xl': -0.26,
  }),
  scale('font-weight', '', {
    normal: 400,
    medium: 500,
    semibold: 600,
    bold: 700,
    normalCode: 400,
    mediumCode: 500,
    semiboldCode: 600,
  }),
  scale('font-smoothing', '', { webkit: 'antialiased', moz: 'grayscale' }),
  scale('elevation', '', { 1: 1, 2: 2 }),
];

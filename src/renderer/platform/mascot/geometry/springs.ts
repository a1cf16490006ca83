export interface Spring {
  x: number;
  velocity: number;
  target: number;
}

export const createSpring = (x: number): Spring => ({ x, velocity: 0, target: x });

/**
 * Moves a spring on, exactly, however long the step is. `frequency` is in radians a second; a `damping` of 1 arrives
 * without overshooting, a smaller one swings.
 */
export function advanceSpring(spring: Spring, frequency: number, damping: number, seconds: number): void {
  const { target, velocity } = spring;
  const away = spring.x - target;
  const decay = Math.exp(-Math.min(damping, 1) * frequency * seconds);
  if (damping >= 1) {
    const push = velocity + frequency * away;
    spring.x = target + (away + push * seconds) * decay;
    spring.velocity = (velocity - push * frequency * seconds) * decay;
    return;
  }
  const swing = frequency * Math.sqrt(1 - damping * damping);
  const push = (velocity + damping * frequency * away) / swing;
  const [cos, sin] = [Math.cos(swing * seconds), Math.sin(swing * seconds)];
  spring.x = target + (away * cos + push * sin) * decay;
  spring.velocity = (velocity * cos - (damping * frequency * push + swing * away) * sin) * decay;
}

export function settleSpring(spring: Spring): void {
  spring.x = spring.target;
  spring.velocity = 0;
}

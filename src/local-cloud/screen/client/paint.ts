import type { Stroke } from '../wire.ts';

export function paint(pen: CanvasRenderingContext2D, stroke: Stroke): void {
  const { width, height } = pen.canvas;
  switch (stroke.kind) {
    case 'wallpaper': {
      const wash = pen.createLinearGradient(0, 0, width / 2, height * 1.3);
      wash.addColorStop(0, stroke.from);
      wash.addColorStop(1, stroke.to);
      pen.fillStyle = wash;
      return pen.fillRect(0, 0, width, height);
    }
    case 'box':
      pen.fillStyle = stroke.color;
      pen.beginPath();
      pen.roundRect(stroke.x, stroke.y, stroke.width, stroke.height, stroke.radius);
      return pen.fill();
    case 'text':
      pen.fillStyle = stroke.color;
      pen.font = stroke.font;
      pen.textBaseline = 'middle';
      pen.fillText(stroke.text, stroke.x, stroke.y);
      if (stroke.hasCaret)
        pen.fillRect(stroke.x + pen.measureText(stroke.text).width + 1, stroke.y - 9, 2, 17);
  }
}

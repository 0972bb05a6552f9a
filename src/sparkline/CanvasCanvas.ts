/*
 * Keeps a chart's shapes as a list in painting order and paints them on the 2D context of the
 * owner's canvas element. A redraw begins with `onOwnerUpdate`, which reads element and direction
 * anew and empties the list; shapes are then appended, and `render` paints them in the order of
 * `shapeseq`. The map and the sequence have to change together, because painting and the search
 * for a point look up ids of the sequence in the map without a check. Sizes and shapes are in CSS
 * pixels, and the transform set in `begin` scales them to those of the device.
 */
import { define } from '../core/class/define';
import { CanvasBase, type Paint, type Shape, type ShapeArguments } from './CanvasBase';
import type { Sparkline } from './Sparkline';

const getPixelRatio = () => window.devicePixelRatio || 1;

/** Paints on a canvas element. */
export class CanvasCanvas extends CanvasBase {
  static {
    define(this, 'Dova.sparkline.CanvasCanvas', { interact: true });
  }

  declare shapes: Map<number, Shape>;
  /** Ids in the order in which they are painted. */
  declare shapeseq: number[];
  /** Whether the shapes are kept once they are painted, to be found again. */
  declare interact: boolean;

  override construct(owner: Sparkline): void {
    super.construct(owner);
    this.clearList();
  }

  private clearList(): void {
    this.shapes = new Map();
    this.shapeseq = [];
    this.lastShapeId = null;
  }

  override onOwnerUpdate(): void {
    const { owner } = this;
    this.el = owner.element;
    this.rtl = !!owner.getInherited().rtl;
    // An owner without an initial configuration counts as interactive, so its list is kept.
    this.interact = !owner.initialConfig?.disableInteraction;
    this.clearList();
  }

  override reset(): void {
    this.el ??= this.owner.element;
    // Wipes the pixels too; emptying the list alone would leave the last picture on the screen.
    this.begin();
    this.clearList();
  }

  // ---- The list

  override appendShape(shape: Shape): number {
    this.shapes.set(shape.id, shape);
    this.shapeseq.push(shape.id);
    this.lastShapeId = shape.id;
    return shape.id;
  }

  override replaceWithShape(id: number, shape: Shape): void {
    this.replaceWithShapes([id], [shape]);
  }

  /** The new shapes take the lowest place that one of the old ones had. */
  override replaceWithShapes(ids: readonly number[], shapes: readonly Shape[]): void {
    // Places are read before the removal, which shifts them. The lowest one stays right, since
    // nothing in front of it goes. With the sequence 4, 5, 6, 7 and the ids 6 and 5, the places
    // are 2 and 1; 4 and 7 remain, and the new shapes go in at 1.
    const places = ids.map((id) => this.shapeseq.indexOf(id)).filter((place) => place >= 0);
    for (const id of ids) {
      this.removeShapeId(id);
    }
    // If none of the old ids is in the sequence, the new shapes are dropped.
    if (places.length) {
      this.insert(Math.min(...places), shapes);
    }
  }

  override insertAfterShape(id: number, shape: Shape): void {
    const place = this.shapeseq.lastIndexOf(id);
    if (place >= 0) {
      this.insert(place + 1, [shape]);
    }
  }

  private insert(place: number, shapes: readonly Shape[]): void {
    this.shapeseq.splice(place, 0, ...shapes.map(({ id }) => id));
    for (const shape of shapes) {
      this.shapes.set(shape.id, shape);
    }
  }

  override removeShapeId(id: number): void {
    const place = this.shapeseq.lastIndexOf(id);
    // An unknown id gives -1, and a splice at -1 would take away the last shape of the sequence.
    if (place >= 0) {
      this.shapeseq.splice(place, 1);
    }
    this.shapes.delete(id);
  }

  // ---- Painting

  /** Empties the element, which gets a new size only when it must, since that is dear. */
  private begin(): CanvasRenderingContext2D {
    const canvas = this.el?.dom as HTMLCanvasElement;
    const context = canvas.getContext('2d') as CanvasRenderingContext2D;
    const ratio = getPixelRatio();
    // The bitmap is measured in device pixels: 33 wide at a ratio of 1.25 gives 41.25, rounded to
    // 41. The canvas keeps whole numbers, so without rounding the comparison below would fail at
    // every painting and set the size again.
    const width = Math.round(this.pixelWidth * ratio);
    const height = Math.round(this.pixelHeight * ratio);
    // Setting either size empties the bitmap and resets the context, so this branch needs no
    // clearing.
    if (canvas.width !== width || canvas.height !== height) {
      canvas.width = width;
      canvas.height = height;
    } else {
      // Width and height are device pixels already. Under the old transform, a ratio below 1 would
      // shrink the cleared rectangle and leave a rest of the picture.
      context.resetTransform();
      context.clearRect(0, 0, width, height);
    }
    // Has to come after the sizing, which would undo it.
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    return context;
  }

  override render(): void {
    const context = this.begin();
    for (const id of this.shapeseq) {
      this.paint(context, this.shapes.get(id) as Shape);
    }
    if (!this.interact) {
      this.clearList();
    }
  }

  private paint(context: CanvasRenderingContext2D, shape: Shape): void {
    if (shape.type === 'Rect') {
      const [, x, y, width, height, line, fill] = shape.args as ShapeArguments['Rect'];
      // A rectangle with no line of its own is filled in one go, one pixel larger each way, to
      // cover what a stroked one does. With x 5 and width 3, the stroke runs from 5.5 to 8.5 and
      // covers 5 to 9, which is 4 pixels. From right to left in a width of 100, it starts at 100 -
      // 5 - 3 - 1 = 91.
      if (line === fill || !line) {
        if (fill) {
          context.fillStyle = fill;
          context.fillRect(this.rtl ? this.pixelWidth - x - width - 1 : x, y, width + 1, height + 1);
        }
        return;
      }
    }
    const [line, fill, lineWidth] = getPaints(shape);
    const outline = this.getOutline(shape);
    if (line) {
      context.strokeStyle = line;
      context.lineWidth = lineWidth;
      context.stroke(outline);
    }
    // The fill comes after the line, so an opaque one covers the inner half of it.
    if (fill) {
      context.fillStyle = fill;
      context.fill(outline);
    }
  }

  /** The edge of a shape. Lines run through the middle of pixels. */
  private getOutline(shape: Shape): Path2D {
    // Painting and `getShapeAt` share one outline for each shape. It is built from the size and
    // direction of that moment, so a later change of the arguments has no effect on it.
    if (shape.outline) {
      return shape.outline;
    }
    const outline = new Path2D();
    const at = (x: number) => (this.rtl ? this.pixelWidth - x : x);
    switch (shape.type) {
      case 'Shape': {
        const [, points] = shape.args as ShapeArguments['Shape'];
        for (const [x, y] of points) {
          // On an empty path `lineTo` merely sets the starting point, so the first point needs no
          // `moveTo`.
          outline.lineTo(at(x + 0.5), y + 0.5);
        }
        break;
      }
      case 'Rect': {
        const [, x, y, width, height] = shape.args as ShapeArguments['Rect'];
        // Mirroring swaps the edges, so the smaller one is the left. In a width of 100, x 5 and
        // width 3 give 94.5 and 91.5, and the rectangle starts at 91.5.
        outline.rect(Math.min(at(x + 0.5), at(x + width + 0.5)), y + 0.5, width, height);
        break;
      }
      case 'Circle': {
        const [, x, y, radius] = shape.args as ShapeArguments['Circle'];
        outline.arc(at(x), y, radius, 0, 2 * Math.PI);
        break;
      }
      case 'PieSlice': {
        const [, x, y, radius, start, end] = shape.args as ShapeArguments['PieSlice'];
        // Starting at the centre makes `arc` add one straight side of the slice; closing the path
        // adds the other.
        outline.moveTo(at(x), y);
        outline.arc(at(x), y, radius, start, end);
        outline.closePath();
      }
    }
    shape.outline = outline;
    return outline;
  }

  /** The topmost shape under a point, which is given in pixels of the screen. */
  override getShapeAt(x: number, y: number): number | null {
    const context = (this.el?.dom as HTMLCanvasElement | undefined)?.getContext('2d');
    const ratio = getPixelRatio();
    // The transform would scale the outline but not the point. Without it both are in CSS pixels,
    // once the point is divided by the ratio. `begin` sets the transform again before the next
    // painting.
    context?.resetTransform();
    return (
      this.shapeseq.findLast((id) =>
        context?.isPointInPath(this.getOutline(this.shapes.get(id) as Shape), x / ratio, y / ratio),
      ) ?? null
    );
  }
}

function getPaints({ type, args }: Shape): [line: Paint, fill: Paint, lineWidth: number] {
  switch (type) {
    case 'Shape': {
      const [, , line, fill, lineWidth = 1] = args as ShapeArguments['Shape'];
      return [line, fill, lineWidth];
    }
    case 'Circle': {
      const [, , , , line, fill, lineWidth = 1] = args as ShapeArguments['Circle'];
      return [line, fill, lineWidth];
    }
    default: {
      // Relies on line and fill being the last two arguments, as they are for a rectangle.
      const [line, fill] = args.slice(-2) as [Paint, Paint];
      return [line, fill, 1];
    }
  }
}

/** The surface of browsers without canvas elements, of which there are none any more. */
define('Dova.sparkline.VmlCanvas', { extend: CanvasBase });

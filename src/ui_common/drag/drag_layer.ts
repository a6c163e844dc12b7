import { ServiceKey } from '../../app_state/services.ts';
import { ChangeNotifier, ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { Draw } from '../dialogs/layer.ts';
import type { Point } from '../menus/menu_place.ts';

/** Ties what can be picked up to the places that take it, and both to what is handed over. */
export class DragKind<Payload> {
  declare readonly type: Payload;

  constructor(readonly name: string) {}
}

/** What letting go at a place would do. */
export interface Drop {
  /** Tells this drop from the next one. `show` is called only when the key changes. */
  readonly key: string | number;
  /** What a screen reader says of it: 移到3月10日. */
  readonly label: string;
  /** Shows where the thing would land. The result takes that away. */
  readonly show?: (() => Cancel) | undefined;
  /** Carries it out. What was picked up stays faint at its old place until the result has resolved. */
  readonly run: () => unknown;
}

/** Says what letting go at a point would do. Null: nothing; a place around this one is asked then. */
export type DropAt<Payload> = (payload: Payload, point: Point) => Drop | null;

export interface Dragged<Payload = unknown> {
  readonly kind: DragKind<Payload>;
  readonly payload: Payload;
  /** The name by which a screen reader calls it. */
  readonly label: string;
  /** Draws what follows the pointer. */
  readonly card: Draw;
}

type Target = (dragged: Dragged, point: Point) => Drop | null;

interface Landing {
  readonly target: Target;
  readonly drop: Drop;
}

/** The one thing that is being moved by hand, and what becomes of it. */
export class DragLayer extends ChangeNotifier {
  dragged: Dragged | null = null;
  /** The upper left corner of the card. It changes in every frame, so nothing may be drawn anew for it. */
  readonly cardPlace = new ValueNotifier<Point>({ left: 0, top: 0 });
  private readonly targets = new Map<unknown, Set<Target>>();
  private landing: Landing | null = null;
  private hideLanding: Cancel = () => {};

  /** What letting go would do now. */
  get drop(): Drop | null {
    return this.landing?.drop ?? null;
  }

  /** Adds a place that takes things of this kind. `place` is an element of the page. */
  addTarget<Payload>(place: unknown, kind: DragKind<Payload>, dropAt: DropAt<Payload>): Cancel {
    const target: Target = (dragged, point) =>
      dragged.kind === kind ? dropAt(dragged.payload as Payload, point) : null;
    const targets = this.targets.get(place) ?? new Set();
    this.targets.set(place, targets.add(target));
    return () => {
      targets.delete(target);
      if (targets.size === 0) this.targets.delete(place);
    };
  }

  pickUp(dragged: Dragged): void {
    this.cancel();
    this.dragged = dragged;
    this.notify();
  }

  /**
   * Moves what is held to a point. `places` are the elements there, the innermost first. True when letting go would do
   * something else than before.
   */
  moveTo(point: Point, places: Iterable<unknown>): boolean {
    const landing = this.landingAt(point, places);
    if (landing?.target === this.landing?.target && landing?.drop.key === this.landing?.drop.key)
      return false;
    this.hideLanding();
    this.hideLanding = landing?.drop.show?.() ?? (() => {});
    this.landing = landing;
    this.notify();
    return true;
  }

  /** Lets go. Resolves when all that follows from it is done. */
  async letGo(): Promise<void> {
    const { drop } = this;
    this.cancel();
    await drop?.run();
  }

  cancel(): void {
    if (!this.dragged) return;
    this.hideLanding();
    this.hideLanding = () => {};
    this.dragged = null;
    this.landing = null;
    this.notify();
  }

  private landingAt(point: Point, places: Iterable<unknown>): Landing | null {
    if (!this.dragged) return null;
    for (const place of places) {
      for (const target of this.targets.get(place) ?? []) {
        const drop = target(this.dragged, point);
        if (drop) return { target, drop };
      }
    }
    return null;
  }
}

export const dragLayerKey = new ServiceKey<DragLayer>('dragLayer');

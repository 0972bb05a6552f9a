/*
 * Turns the browser's "focusin" and "focusout" into moves from one node to another and tells the
 * elements concerned. The browser event is published first; then its move joins a queue, which is
 * worked off one move at a time. Each move is told as leave, enter and move, in that order, and
 * ends with a global "focus" event. Stopping any of the three skips what would follow.
 */
import { define } from '../../core/class/define';
import { getCommonAncestor } from '../../dom/elementStatics';
import type { RecordedNode } from '../../dom/nodeRecords';
import { DovaEvent } from '../Event';
import { GlobalEvents } from '../GlobalEvents';
import { DomPublisher } from './Dom';

/** A move of the focus from one node to another. */
interface Move {
  event: DovaEvent;
  from: any;
  to: any;
}

/**
 * Tells elements when focus enters them from outside ("focusenter"), leaves them ("focusleave") or moves within
 * them ("focusmove").
 */
export class FocusPublisher extends DomPublisher {
  static {
    define(this, 'Dova.event.publisher.Focus', {
      type: 'focus',
      handledEvents: ['focusenter', 'focusleave', 'focusmove'],
      handledDomEvents: ['focusin', 'focusout'],
    });
  }

  /** Moves to tell of: handlers may move the focus again while others still hear of the last move. */
  declare private moves: Move[];
  declare private isTelling: boolean;

  override construct(): void {
    this.moves = [];
    this.isTelling = false;
    super.construct();
  }

  /**
   * Nothing to do for a single element: `handledDomEvents` has the document listen for both
   * browser events from construction on.
   */
  override subscribe(): void {}
  override unsubscribe(): void {}

  override doDelegatedEvent(browserEvent: FocusEvent, callAfter = true): DovaEvent | undefined {
    // False holds back `afterEvent`, so that it runs after the focus events made here, too.
    const event = super.doDelegatedEvent(browserEvent, false);
    const { body } = document;
    const related = browserEvent.relatedTarget as Node | null;
    if (event) {
      if (event.type === 'focusin') {
        // Where the focus came from no element, the body stands in as the place it left.
        this.processFocusIn(event, related?.nodeType === 1 ? related : body, event.target);
      } else if (!related) {
        // A "focusout" with a related node is left to the "focusin" at that node; telling it here
        // as well would report the move twice.
        this.processFocusIn(event, event.target, body);
      }
      if (callAfter) {
        this.afterEvent(event);
      }
    }
    return event;
  }

  processFocusIn(event: DovaEvent, from: any, to: any): void {
    this.moves.push({ event, from, to });
    // A handler that moves the focus gets here again while `tell` is running. Its move is just
    // queued, and the outer loop tells it after the current one.
    if (!this.isTelling) {
      this.isTelling = true;
      try {
        for (let move = this.moves.shift(); move; move = this.moves.shift()) {
          this.tell(move);
        }
      } finally {
        this.isTelling = false;
        // After an error in a handler the moves still queued are dropped, so that the next change
        // of focus doesn't start with old ones.
        this.moves.length = 0;
      }
    }
  }

  private tell({ event, from, to }: Move): void {
    // One suspended end is enough to keep the whole move quiet, the global event included.
    if (isSuspended(from) || isSuspended(to)) {
      return;
    }
    const common = getCommonAncestor(to, from, true);
    // The path from the node up to, but without, the common ancestor. If two fields lie in one
    // form, each path holds the field and what wraps it inside the form; the form and its
    // ancestors get "focusmove" instead.
    const below = (node: any) => {
      const targets = this.getPropagatingTargets(node);
      const end = targets.indexOf(common);
      return end < 0 ? targets : targets.slice(0, end);
    };
    const leave = this.createSyntheticEvent('focusleave', event, from, to);
    this.publish('focusleave', below(from), leave);
    if (leave.isStopped) {
      return;
    }
    const enter = this.createSyntheticEvent('focusenter', event, to, from);
    this.publish('focusenter', below(to), enter);
    if (enter.isStopped) {
      return;
    }
    const move = this.createSyntheticEvent('focusmove', event, to, from);
    this.publish('focusmove', this.getPropagatingTargets(common), move);
    if (!move.isStopped) {
      GlobalEvents.fireEvent('focus', { event: enter, toElement: to, fromElement: from });
    }
  }

  createSyntheticEvent(type: string, event: DovaEvent, target: any, relatedTarget: any): DovaEvent {
    // Wraps the event anew for each type, so that stopping one doesn't mark the browser event's
    // own wrapper, which `afterEvent` still looks at.
    return Object.assign(new DovaEvent(event), { type, target, relatedTarget });
  }
}

const isSuspended = (node: RecordedNode) => !!node._dovaData?.isFocusSuspended;

FocusPublisher.instance = new FocusPublisher();

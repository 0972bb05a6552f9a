import { define } from '../../core/class/define';
import { getCommonAncestor } from '../../dom/elementStatics';
import type { RecordedNode } from '../../dom/nodeRecords';
import { DovaEvent } from '../DovaEvent';
import { GlobalEvents } from '../GlobalEvents';
import { DomPublisher } from './DomPublisher';

/** A move of the focus from one node to another. */
interface Move {
  event: DovaEvent;
  from: any;
  to: any;
  /** One of the two was to say nothing when the focus moved. */
  isSilent: boolean;
  callAfter: boolean;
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

  declare static instance: FocusPublisher;

  /** Moves to tell of: handlers may move the focus again while others still hear of the last move. */
  declare private moves: Move[];
  declare private isTelling: boolean;
  /** What people come back to while they are in another window. */
  declare private kept: HTMLElement | null;

  override construct(): void {
    this.moves = [];
    this.isTelling = false;
    this.kept = null;
    super.construct();
    this.registerEvents(this.handledDomEvents);
    window.addEventListener('focus', (event) => this.onReturn(event));
  }

  // The document is listened to all the time.
  override subscribe(): void {}
  override unsubscribe(): void {}

  override doDelegatedEvent(browserEvent: FocusEvent, callAfter = true): DovaEvent | undefined {
    const event = super.doDelegatedEvent(browserEvent, false) as DovaEvent;
    const { type, target } = event;
    const { kept } = this;
    const { activeElement, body } = document;
    const related = browserEvent.relatedTarget as Node | null;
    this.kept = type === 'focusout' && activeElement === target ? target : null;
    let from: any = target;
    let to: any = target;
    if (type === 'focusin') {
      from = related?.nodeType === 1 ? related : (kept ?? body);
    } else if (!related && !this.kept) {
      to = body;
    }
    if (from !== to) {
      this.processFocusIn(event, from, to, callAfter);
    } else if (callAfter) {
      // Nothing has moved, or the "focusin" that follows tells of it.
      this.afterEvent(event);
    }
    return event;
  }

  /** What had the focus may have gone while people were away, with nothing in its place. */
  private onReturn(event: FocusEvent): void {
    const { kept } = this;
    if (kept && document.activeElement === document.body) {
      this.kept = null;
      this.processFocusIn(new DovaEvent(event), kept, document.body);
    }
  }

  processFocusIn(event: DovaEvent, from: any, to: any, callAfter = true): void {
    this.moves.push({ event, from, to, isSilent: isSuspended(from) || isSuspended(to), callAfter });
    if (this.isTelling) {
      return;
    }
    this.isTelling = true;
    for (let move = this.moves.shift(); move; move = this.moves.shift()) {
      try {
        this.tell(move);
      } catch (error) {
        // The moves that follow must be told all the same.
        reportError(error);
      }
    }
    this.isTelling = false;
  }

  private tell({ event, from, to, isSilent, callAfter }: Move): void {
    let enter: DovaEvent | null;
    try {
      enter = isSilent ? null : this.publishMove(event, from, to);
    } finally {
      if (callAfter) {
        this.afterEvent(event);
      }
    }
    if (enter) {
      GlobalEvents.fireEvent('focus', { event: enter, toElement: to, fromElement: from });
    }
  }

  /** Tells the elements of a move. Answers the event of the entry, or null when a listener has stopped one. */
  private publishMove(event: DovaEvent, from: any, to: any): DovaEvent | null {
    const common = getCommonAncestor(to, from, true) ?? document.body;
    const below = (node: any) => {
      const targets = this.getPropagatingTargets(node);
      const end = targets.indexOf(common);
      return end < 0 ? targets : targets.slice(0, end);
    };
    const leave = this.createSyntheticEvent('focusleave', event, from, to);
    this.publish('focusleave', below(from), leave);
    if (leave.isStopped) {
      return null;
    }
    const enter = this.createSyntheticEvent('focusenter', event, to, from);
    this.publish('focusenter', below(to), enter);
    if (enter.isStopped) {
      return null;
    }
    const move = this.createSyntheticEvent('focusmove', event, to, from);
    this.publish('focusmove', this.getPropagatingTargets(common), move);
    return move.isStopped ? null : enter;
  }

  createSyntheticEvent(type: string, event: DovaEvent, target: any, relatedTarget: any): DovaEvent {
    return Object.assign(new DovaEvent(event), { type, target, relatedTarget });
  }
}

const isSuspended = (node: RecordedNode) => !!node._dovaData?.isFocusSuspended;

FocusPublisher.instance = new FocusPublisher();

import { Base } from '../core/class/Base';
import { define, instanceOf } from '../core/class/define';
import { getDoc } from '../dom/lookups';
import type { DovaEvent } from '../event/DovaEvent';
import type { Button } from './Button';

const isAlive = (button: Button | null): button is Button =>
  !!button && !button.destroying && !button.destroyed;

/** Knows the toggle groups of the page, and the button that is held down. */
class ManagerClass extends Base {
  static {
    define(this, 'Dova.button.Manager', {
      alternateClassName: 'Dova.ButtonToggleManager',
      singleton: true,
      pressedButton: null,
      initialized: false,
    });
  }

  /** Buttons by the name of their group, in the order of their rendering. */
  declare groups: Record<string, Button[]>;
  declare pressedButton: Button | null;
  declare initialized: boolean;

  override construct(): void {
    this.groups = Object.create(null) as Record<string, Button[]>;
  }

  init(): void {
    if (!this.initialized) {
      this.initialized = true;
      // A press that turns into a scroll or a drag ends without a release.
      getDoc().on({
        mouseup: this.onDocumentMouseUp,
        touchcancel: this.onDocumentMouseUp,
        scope: this,
      });
    }
  }

  register(button: Button): void {
    const { toggleGroup } = button;
    this.init();
    if (toggleGroup) {
      this.groups[toggleGroup] ??= [];
      (this.groups[toggleGroup] as Button[]).push(button);
      button.on('toggle', this.toggleGroup, this);
    }
  }

  unregister(button: Button): void {
    const name = button.toggleGroup;
    const group = name && this.groups[name];
    if (group) {
      const rest = group.filter((each) => each !== button);
      if (rest.length) {
        this.groups[name] = rest;
      } else {
        delete this.groups[name];
      }
      button.un('toggle', this.toggleGroup, this);
    }
  }

  /** Releases the other buttons of the group when one is pressed. */
  toggleGroup(button: Button, pressed: boolean): void {
    const group = pressed && button.toggleGroup && this.groups[button.toggleGroup];
    for (const other of group ? group.slice() : []) {
      if (other !== button && isAlive(other)) {
        other.toggle(false);
      }
    }
  }

  getPressed(name: string): Button | null {
    return this.groups[name]?.find(({ pressed }) => pressed === true) ?? null;
  }

  onButtonMousedown(button: Button, event: DovaEvent): void {
    // The release of the last one may have been outside the window.
    this.releasePressed(event);
    this.pressedButton = button;
  }

  onDocumentMouseUp(event: DovaEvent): void {
    this.releasePressed(event);
    this.pressedButton = null;
  }

  private releasePressed(event: DovaEvent): void {
    if (isAlive(this.pressedButton)) {
      this.pressedButton.onMouseUp(event);
    }
  }
}

export const ButtonManager = instanceOf(ManagerClass);

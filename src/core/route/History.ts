import { define, instanceOf } from '../class/define';
import { Evented } from '../Evented';

/** The token behind the "#" of the page's address, as a history that the browser's buttons move through. */
class HistoryClass extends Evented {
  static {
    define(this, 'Dova.util.History', { singleton: true, ready: false });
  }

  /** Whether changes of the address are listened to. */
  declare ready: boolean;
  declare currentToken: string;

  init(onReady?: (history: HistoryClass) => void, scope?: any): void {
    if (!this.ready) {
      this.ready = true;
      this.currentToken = this.getHash();
      window.addEventListener('hashchange', () => this.update());
      this.fireEvent('ready', this);
    }
    onReady?.call(scope ?? this, this);
  }

  getHash(): string {
    // Some browsers decode `location.hash`, so the address itself is read.
    const { href } = window.location;
    const at = href.indexOf('#');
    return at < 0 ? '' : href.slice(at + 1);
  }

  getToken(): string {
    return this.ready ? this.currentToken : this.getHash();
  }

  /** Goes to a token; answers whether that changed anything. */
  add(token: string, preventDuplicates = true): boolean {
    const former = this.getToken();
    window.location.hash = token;
    // Compared as the address has them: blanks and letters beyond A to Z are codes there.
    const isNew = this.getHash() !== former;
    this.update();
    return isNew || !preventDuplicates;
  }

  back(): void {
    window.history.back();
  }

  forward(): void {
    window.history.forward();
  }

  private update(): void {
    const token = this.getHash();
    if (token !== this.currentToken) {
      this.currentToken = token;
      this.fireEvent('change', token);
    }
  }
}

export const History = instanceOf(HistoryClass);

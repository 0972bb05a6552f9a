import { resumeLayouts, suspendLayouts } from '../core/lang';
import { Dova } from '../core/namespace';
import { GlobalEvents } from '../event/GlobalEvents';
import { ComponentManager } from './ComponentManager';

/** Lays out all that shows: texts have other sizes than before in a font that has just come. */
function measureAgain(): void {
  suspendLayouts();
  try {
    for (const component of ComponentManager.getAll()) {
      if (component.lastBox) {
        component.lastBox.invalid = true;
        if (!component.ownerLayout && !component.skipLayout) {
          component.updateLayout();
        }
      }
    }
  } finally {
    resumeLayouts(true);
  }
}

document.fonts.addEventListener('loadingdone', measureAgain);

// Safari doesn't tell so, and begins with fonts once texts are measured. Nor do their promises tell of one that is late.
if (Dova.isSafari) {
  let timer: number | undefined;
  const look = () => {
    if (document.fonts.status === 'loaded') {
      clearInterval(timer);
      timer = undefined;
      measureAgain();
    }
  };
  GlobalEvents.on('afterlayout', () => {
    if (document.fonts.status === 'loading') {
      timer ??= window.setInterval(look, 50);
    }
  });
}

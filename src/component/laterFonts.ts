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

// Safari doesn't tell so, and begins with fonts once texts are measured.
if (Dova.isSafari) {
  let isWaiting = false;
  GlobalEvents.on('afterlayout', async () => {
    const { fonts } = document;
    if (!isWaiting && fonts.status === 'loading') {
      isWaiting = true;
      await Promise.allSettled(Array.from(fonts, (font) => font.status === 'loading' && font.loaded));
      isWaiting = false;
      measureAgain();
    }
  });
}

import { resumeLayouts, suspendLayouts } from '../core/lang';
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

// Lets the theme's script, which patches the global `Dova`, run after the framework and before the page.
import '../src';

// Runs in the page itself, before the program arrives (`shrink-build.mjs`).
import './ask-early';
import '#lib/shared/zone/follow-tasks';

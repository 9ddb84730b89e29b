/*
 * Starts the app: the first import runs for its side effects before the other modules, and logging
 * is configured before the bootstrap, whose failure is logged.
 */
import './core/helpers/array-functions';
import { bootstrapApplication } from '@angular/platform-browser';
import { keepTranslationsCurrent } from './core/device/translated-texts';
import { configureLogging } from './core/logging/configure-logging';
import { logger } from './core/logging/logger';
import { appConfig } from './shell/app.config';
import { AppRoot } from './shell/app.root';

configureLogging();
keepTranslationsCurrent();
bootstrapApplication(AppRoot, appConfig).catch((error) => logger.error('The app did not start', { error }));

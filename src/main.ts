import { bootstrapApplication } from '@angular/platform-browser';
import { logger } from './core/log/logger';
import { appConfig } from './shell/app.config';
import { AppRoot } from './shell/app.root';

bootstrapApplication(AppRoot, appConfig).catch((error) => logger.error('The app did not start', { error }));

/*
 * Guards the rule that submitting the demo form logs field names and no values. It creates the
 * page without rendering it, fills the draft, submits, and inspects the calls of the logger.
 */
import { TestBed } from '@angular/core/testing';
import { logger } from '../../../core/logging/logger';
import { startStore } from '../../../data/testing/store';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import VrmDynamicFormDemoPage from './recursive-form-demo.page';

it('logs which fields were submitted, but nothing that was typed', async () => {
  const showAlert = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: OverlayService, useValue: { showAlert } }] });
  startStore();
  const debug = vi.spyOn(logger, 'debug');
  // The class calls inject() in its fields, which works only in an injection context.
  const page = TestBed.runInInjectionContext(() => new VrmDynamicFormDemoPage());
  // Brackets reach protected members. The values must pass validation, or submit() would return
  // before it logs.
  page['draft'].set({ name: 'Ada', age: 30, gender: 'female', email: 'ada@example.org', password: 'very-secret' });
  await page['submit']();
  expect(showAlert).toHaveBeenCalledWith('Form is valid - check the console for the result');
  const logged = JSON.stringify(debug.mock.calls);
  expect(logged).toContain('password');
  expect(logged).not.toMatch(/very-secret|Ada/);
});

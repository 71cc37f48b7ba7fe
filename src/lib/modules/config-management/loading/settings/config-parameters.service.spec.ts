/*
 * Checks the display state and the login switch of the service. The state lies in a static subject
 * that the constructor replaces, so each test injects the service before it reads or subscribes.
 */
import { TestBed } from '@angular/core/testing';
import { Config } from '#lib/shared/config';
import { ConfigParametersService } from './config-parameters.service';

afterEach(() => (Config.PLATFORM_TARGET = 'web'));

it('tells everybody who listens when the display changes', () => {
  const service = TestBed.inject(ConfigParametersService);
  const states: string[] = [];
  ConfigParametersService.state.subscribe((state) => states.push(state));
  service.setSimulator();
  service.stateChange(true);
  service.stateChange(false);
  // The leading 'config' is the starting value, which a BehaviorSubject hands to each new
  // subscriber.
  expect(states).toEqual(['config', 'simulator', 'config', 'simulator']);
  expect([service.isConfig(), service.isSimulator()]).toEqual([false, true]);
});

it('is always the simulator on a phone', () => {
  // Set before the injection, because the constructor picks the first state by platform.
  Config.PLATFORM_TARGET = 'mobile_native';
  const service = TestBed.inject(ConfigParametersService);
  expect([service.isConfig(), service.isSimulator()]).toEqual([false, true]);
});

it('disables the login check when the switch that disables it is on', () => {
  const service = TestBed.inject(ConfigParametersService);
  expect(service.isLoginCheckDisabled()).toBe(false);
  service.loginCheckChange(true);
  expect(service.isLoginCheckDisabled()).toBe(true);
});

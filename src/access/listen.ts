import { on } from '../kernel/signals'
import { forgetGoogleSession, openGoogleSession } from './googleSession'

async function finishGoogleLogin() {
  if (openGoogleSession()) await (await import('./google')).handleGoogleLogin()
}

on('customerGone', forgetGoogleSession)
on('homeShown', finishGoogleLogin)
on('resumed', finishGoogleLogin)

import { createPinia } from 'pinia'
import { createApp, watchEffect } from 'vue'
import App from './App.vue'
import { installChat } from './chat/install'
import { dEnv } from './edition'
import { installCalls } from './http/registry'
import { launch } from './launch'
import { consent } from './shell/consent'
import { bus } from './shell/events'
import { installPages } from './shell/install'
import { pages } from './shell/pages'
import { setWindowTitle } from './shell/system'
import { NavigationCancelled, interactions } from './shell/interactions'
import { askConsent, openFirstPage } from './start'
import { installStore, useStore } from './store'
import { installChatFiles } from './utils/chat-files'
import { installChatHost } from './utils/chat-host'
import { installHelpers } from './utils/helpers'
import { installModes } from './utils/modes'
import { installSizes } from './utils/rpx'
import { forgetLostPictures } from './utils/images'
import { applyTheme } from './utils/theme'
import { persistMixin } from './recovery/persist-input'
import './corvex-ui/classes.css'
import './app.css'

const app = createApp(App).use(createPinia())
// In development too, a component that fails doesn't affect the others.
app.config.errorHandler = (failure) => {
  if (!(failure instanceof NavigationCancelled)) console.error(failure)
}

watchEffect(() => setWindowTitle(pages.stack.at(-1)?.state.title || dEnv.name))
applyTheme(dEnv.THEME)
installHelpers(app)
const store = installStore(app)
installModes(app, store)
installSizes(app)
installPages(app)
app.mixin(persistMixin)
installCalls(app, store, dEnv)
installChatHost(app, store)
installChatFiles(store)

app.mount('#app')

if (import.meta.env.MODE === 'bench')
  Object.assign(window, { bench: { $d: app.config.globalProperties.$d, bus, pages, useStore, interactions } })

if (consent.isGiven()) {
  installChat(app.config.globalProperties.$d, store)
  forgetLostPictures().catch(console.error)
  launch(app.config.globalProperties.$d, store)
  void openFirstPage()
} else void askConsent()

import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { dEnv } from './edition'
import { installCalls } from './http/registry'
import { routes } from './routes'
import { installPages } from './shell/install'
import { pages } from './shell/pages'
import { installStore } from './store'
import { installHelpers } from './utils/helpers'
import { installModes } from './utils/modes'
import { installSizes } from './utils/rpx'
import { applyTheme } from './utils/theme'
import './corvex-ui/classes.css'
import './app.css'

const app = createApp(App).use(createPinia())

applyTheme(dEnv.THEME)
installHelpers(app)
const store = installStore(app)
installModes(app, store)
installSizes(app)
installPages(app)
installCalls(app, store, dEnv)
pages.register(routes)

app.mount('#app')

// Needed by whoever types a password, not by the first page.
void import('./utils/crypto').then(({ crypto }) => (app.config.globalProperties.$d.crypto = crypto))

const kit = import.meta.env.DEV && location.hash.match(/^#kit\/?(.*)/)
if (kit) {
  pages.register([{ path: '/kit', meta: {}, window: { navigationBarTitleText: '组件' }, load: () => import('./kit/kit.vue') }])
  await pages.open('/kit', { name: kit[1] })
} else await pages.open('/pages/visit/list')

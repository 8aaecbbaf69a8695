/*
 * Registers the chart types, components and canvas renderer with ECharts before `init` is passed
 * on; ECharts can't draw unregistered ones.
 */
import { BarChart, LineChart, PieChart, RadarChart } from 'echarts/charts'
import { DataZoomInsideComponent, GridComponent, RadarComponent, TooltipComponent } from 'echarts/components'
import { init, use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'

use([BarChart, LineChart, PieChart, RadarChart, GridComponent, RadarComponent, TooltipComponent, DataZoomInsideComponent, CanvasRenderer])

export { init }

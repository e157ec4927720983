/** The diaries, their entries and tasks: English, German. */
export default `
Diary|Kalender
Diary Summary|Auftrag im Überblick
Tomorrow|Morgen
Week|Woche
This Week|Diese Woche
Last Week|Letzte Woche
Next Week|Nächste Woche
Days|Tage
Complete|Erledigte
Completed|Erledigt
Start|Starten
CANCELLED|STORNIERT
Out of date|Veraltet
Labour Unconfirmed|Mannschaft nicht bestätigt
No Tasks|Keine Aufgaben
No Tasks match the current search criteria|Zu dieser Suche gibt es keine Aufgaben
Search set to show All Tasks|Alle Aufgaben werden gezeigt
Search set to show Incomplete Tasks Only|Nur offene Aufgaben werden gezeigt
The diary is up to date|Der Kalender ist aktuell
The diary could not be updated|Der Kalender konnte nicht aktualisiert werden
Uncomplete Diary?|Eintrag wieder öffnen?
Are you sure you wish to reset the Diary Status to Started?|Soll der Eintrag wirklich wieder als begonnen gelten?
Update from Brantlow?|Aus Brantlow aktualisieren?
This job is out of date. Would you like to update it from Brantlow before continuing?|Dieser Auftrag ist veraltet. Möchten Sie ihn zuerst aus Brantlow aktualisieren?
Please choose an entry in the diary first.|Bitte wählen Sie zuerst einen Eintrag im Kalender.
Add Task|Aufgabe hinzufügen
Task|Aufgabe
When|Wann
Start Time|Beginn
OnSite Time|Vor Ort
Est Hours|Geplante Stunden
Hours (Est)|Stunden (geplant)
Hours (Act)|Stunden (geleistet)
Labour (Est)|Personal (geplant)
Vehicles (Est)|Fahrzeuge (geplant)
Assigned|Zugeteilt
Diary Branch|Niederlassung des Eintrags
Crew Instructions|Hinweise für die Mannschaft
Additional Notes|Weitere Notizen
Total No. of items|Stücke insgesamt
Packages|Packstücke
Packed|Verpackt
Unpacked|Unverpackt
`;
